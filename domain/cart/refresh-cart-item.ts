import { inPieces } from '../order/in-pieces.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import { unitPrice } from '../pricing/unit-price.ts';
import { activeDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { CartItem } from './cart-item.ts';

/** The line as the product is now. At the checkout the product's own charge is in the price. */
export function refreshCartItem<Line extends CartItem>(
  line: Line,
  product: Product,
  buyer: PricingContext,
  isCheckout = false,
): Line {
  const entry = line.pack && product.priceList?.find(({ weight }) => weight === line.pack!.weight);
  // What used to be sold by itself may come in packs now, and a pack may be given up.
  const isSoldSo = line.pack ? !!product.isPriceList && entry !== undefined : !product.isPriceList;
  const fresh = {
    ...line,
    name: product.prodName,
    maxQty: product.maxQty || 0,
    minQty: product.minQty || 1,
    gst: product.gst || 0,
    status: isSoldSo && !product.inactiveByVendor && (product.status ?? true),
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    retailDiscount: product.retailDiscount ?? 0,
    extraCharges: product.extraCharges?.active ? product.extraCharges : { charge: 0 },
    priceSlabs: { active: product.priceSlabs?.active ?? false },
    img: product.coverPic,
  };
  const deal = activeDeal(product.deal, buyer);
  if (deal) fresh.dealDiscount = deal.percent;
  else delete fresh.dealDiscount;
  if (!isSoldSo) return fresh;

  const { price, mrpPrice, perPcPrice } = unitPrice(
    product,
    { quantity: line.quantity, entry },
    buyer,
    isCheckout,
  );
  fresh.totalQty = (entry ? entry.totalQuantity : product.productQty) || '';
  fresh.shippingWt = (entry ?? product).shippingWeight || 0;
  fresh.price = price;
  if (mrpPrice === undefined) delete fresh.mrpPrice;
  else fresh.mrpPrice = mrpPrice;
  if (line.pack) fresh.pack = { ...line.pack, price, ...(perPcPrice !== undefined && { perPcPrice }) };
  return 'totalPieces' in line ? inPieces(fresh) : fresh;
}
