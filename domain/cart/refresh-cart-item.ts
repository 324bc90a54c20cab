import { toPerPieceLine } from '../order/per-piece-line.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import { activePriceSlabs } from '../pricing/slab.ts';
import { unitPrice } from '../pricing/unit-price.ts';
import { activeDeal } from '../product/deal.ts';
import { findPack } from '../product/find-pack.ts';
import { isOrderable } from '../product/listing.ts';
import type { Product } from '../product/product.ts';
import { stockOf } from '../product/stock.ts';
import { findOrderType } from '../settings/shop-offer.ts';
import type { CartItem } from './cart-item.ts';

/** The customer is told when one of these fields changes. */
const significantFields = ['maxQty', 'minQty', 'price', 'status', 'gst', 'shippingWt'] as const;

/** What the stored line gets from the catalog. */
export const refreshedFields = [...significantFields, 'description', 'pack'] as const;

/** Whether a line could not be ordered before, but can be now. */
export const isAvailableAgain = (line: CartItem, current: CartItem): boolean =>
  !line.status && current.status;

/** Whether the catalog no longer offers a line as it was ordered. The app and the server both ask here. */
export const hasLineChanged = (line: CartItem, current: CartItem): boolean =>
  significantFields.some(
    field => line[field] !== current[field] && !(field === 'status' && isAvailableAgain(line, current)),
  );

/** A membership has no product, and subscriptions and quotations have their own price. */
export const hasCatalogPrice = ({ orderType }: CartItem): boolean =>
  orderType !== 'subscription' && orderType !== 'membership' && orderType !== 'quotation';

/** Gives a line its product's current vendor, and its pack's current name. Staff can change both after it was added. */
export function withCurrentProduct<Line extends CartItem>(stored: Line, product: Product): Line {
  const line = { ...stored, vendorId: product.vendorId || '' };
  const { pack, subData } = line;
  const chosen = pack?.weight ?? subData?.product?.variantValue;
  const weight = findPack(product, chosen)?.weight;
  if (weight === undefined || weight === chosen) return line;
  return {
    ...line,
    description: weight,
    ...(pack && { pack: { ...pack, weight } }),
    ...(subData && { subData: { ...subData, product: { ...subData.product, variantValue: weight } } }),
  };
}

/** Updates a line from the current product. At checkout the price includes the product's extra charge. */
export function refreshCartItem<Line extends CartItem>(
  stored: Line,
  product: Product,
  pricing: PricingContext,
  isCheckout = false,
): Line {
  const line = withCurrentProduct(stored, product);
  const entry = line.pack && findPack(product, line.pack.weight);
  // The product may have switched to packs since the line was added, or the pack may have been removed.
  const isVariantValid = line.pack ? !!product.isPriceList && entry !== undefined : !product.isPriceList;
  // It may also have become one that is sold by quotation, or the other way round.
  const productType = findOrderType(product, pricing);
  const isSameType = (line.orderType ?? '') === (productType ?? '');
  const refreshed = {
    ...line,
    name: product.prodName,
    maxQty: product.maxQty || 0,
    minQty: product.minQty || 1,
    gst: product.gst || 0,
    status:
      isVariantValid &&
      isSameType &&
      isOrderable({ ...product, productType }, { entry, quantity: line.quantity }),
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    retailDiscount: product.retailDiscount ?? 0,
    extraCharges: product.extraCharges?.active ? product.extraCharges : { charge: 0 },
    priceSlabs: { active: product.priceSlabs?.active ?? false },
    img: product.coverPic,
  };
  const deal = activeDeal(product.deal, pricing);
  if (deal) refreshed.dealDiscount = deal.percent;
  else delete refreshed.dealDiscount;
  if (!isVariantValid) return refreshed;

  const { price, mrpPrice, perPcPrice } = unitPrice(
    product,
    { quantity: line.quantity, entry },
    pricing,
    isCheckout,
  );
  refreshed.totalQty = stockOf(product, entry);
  refreshed.shippingWt = (entry ?? product).shippingWeight || 0;
  refreshed.price = price;
  if (mrpPrice === undefined) delete refreshed.mrpPrice;
  else refreshed.mrpPrice = mrpPrice;
  if (line.pack) refreshed.pack = { ...line.pack, price, ...(perPcPrice !== undefined && { perPcPrice }) };
  return 'totalPieces' in line ? toPerPieceLine(refreshed) : refreshed;
}

/**
 * Gives a line the price for its quantity, which may have reached another price slab since the line was priced. A price that
 * the product no longer has for any quantity stays as it is.
 */
export function withSlabPrice<Line extends CartItem>(
  line: Line,
  product: Product,
  pricing: PricingContext,
): Line {
  const priceOf = (quantity: number) => refreshCartItem({ ...line, quantity }, product, pricing).price;
  const slabs = activePriceSlabs(product, withCurrentProduct(line, product).pack?.weight);
  // No slab has an infinite quantity, so it costs the regular price.
  const isCurrent = [Infinity, ...slabs.map(({ qty: [from] }) => from)].some(
    quantity => priceOf(quantity) === line.price,
  );
  return isCurrent ? { ...line, price: priceOf(line.quantity) } : line;
}
