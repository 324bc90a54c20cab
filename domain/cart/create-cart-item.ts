import type { WithId } from '../cloud/values.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import { unitPrice } from '../pricing/unit-price.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { stockOf } from '../product/stock.ts';
import { findOrderType } from '../settings/shop-offer.ts';
import { plainText } from '../text/plain-text.ts';
import type { CartItem } from './cart-item.ts';

/** Builds the cart line for a product, or for one of its packs. */
export function createCartItem(
  product: WithId<Product>,
  { quantity = 1, entry }: { quantity?: number; entry?: PriceListEntry },
  pricing: PricingContext,
): CartItem {
  const { id, color, variantType } = product;
  const orderType = findOrderType(product, pricing);
  const isQuotation = orderType === 'quotation';
  const priced = unitPrice(product, { quantity, entry }, pricing);
  const price = isQuotation ? 0 : priced.price;
  const mrpPrice = isQuotation ? 0 : priced.mrpPrice;
  const parentProductId = product.ptype === 'child' ? product.parentId : undefined;

  return {
    name: product.prodName,
    description: entry ? entry.weight : plainText(product.prodDesc),
    quantity,
    img: entry?.images?.[0] ?? product.coverPic,
    productId: id,
    ...(parentProductId && { parentProductId }),
    commentMsg: '',
    commentImgs: [],
    maxQty: product.maxQty || 0,
    minQty: product.minQty || 1,
    gst: product.gst || 0,
    gstExclusive: product.gstExclusive ?? false,
    status: product.status ?? true,
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    totalQty: stockOf(product, entry),
    hsn: product.hsnCode || '',
    sku: entry?.sku ?? (product.productCode || ''),
    barcode: (entry ?? product).barcode || '',
    barcodeNo: (entry ?? product).barcodeNo || '',
    shippingWt: (entry ?? product).shippingWeight || 0,
    extraCharges: product.extraCharges?.active ? product.extraCharges : { charge: 0 },
    isCod: product.isCod ?? true,
    vendorId: product.vendorId || '',
    priceSlabs: { active: product.priceSlabs?.active ?? false },
    price,
    ...(mrpPrice !== undefined && { mrpPrice }),
    ...(color?.name && { color }),
    ...(orderType && { orderType }),
    ...(entry && {
      pack: {
        weight: entry.weight,
        variantType: variantType || 'variant',
        price,
        ...(priced.perPcPrice !== undefined && { perPcPrice: isQuotation ? 0 : priced.perPcPrice }),
      },
    }),
  };
}
