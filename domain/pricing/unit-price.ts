import type { PriceListEntry, Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';
import { unitsIn } from './pack.ts';
import { applyDiscount, discountPercent } from './discount.ts';
import { slabFor } from './slab.ts';

export interface UnitPrice {
  price: number;
  /** The list price, when it costs less than that. */
  mrpPrice?: number;
  /** Of "pieces": the price of one of them. */
  perPcPrice?: number;
  /** The product's own charge that is in the price. */
  extraCharge: number;
}

export interface Choice {
  quantity: number;
  /** The pack, of a product that is sold in packs. */
  entry?: PriceListEntry;
}

/**
 * What one piece or pack costs this person: the price or the price list, then the product's own charge (only at the
 * checkout), then the price for many, which replaces both, and at last a deal or what retailers get. Phone and backend
 * compare the result to the last digit, so nobody reckons it in another way.
 */
export function unitPrice(
  product: Product,
  { quantity, entry }: Choice,
  buyer: PricingContext,
  isCheckout = false,
): UnitPrice {
  const pieces = entry ? unitsIn(product, entry) : 1;
  const slab = slabFor(product, quantity, entry?.weight);
  const extraCharge = isCheckout && !slab ? chargePerUnit(product, quantity) : 0;

  const base = slab
    ? { price: slab.price * pieces, mrpPrice: slab.mrp }
    : withCharge(listedPrice(entry ?? { ...product, price: product.prodPrice ?? 0 }, pieces), extraCharge);
  const isPieces = entry && product.variantType === 'pieces';
  const perPcPrice = isPieces ? { perPcPrice: entry.discountedPrice || entry.price } : {};

  const percent = discountPercent(product, buyer);
  if (!percent) return { ...base, ...perPcPrice, extraCharge };
  const listPrice = base.mrpPrice ?? base.price;
  return { price: applyDiscount(listPrice, percent), mrpPrice: listPrice, ...perPcPrice, extraCharge };
}

function listedPrice(
  { price, discountedPrice }: { price: number; discountedPrice: number | null },
  pieces: number,
): { price: number; mrpPrice?: number } {
  return discountedPrice && discountedPrice !== price
    ? { price: discountedPrice * pieces, mrpPrice: price * pieces }
    : { price: price * pieces };
}

const withCharge = ({ price, mrpPrice }: { price: number; mrpPrice?: number }, charge: number) => ({
  price: price + charge,
  ...(mrpPrice !== undefined && { mrpPrice: mrpPrice + charge }),
});

export function chargePerUnit({ extraCharges }: Product, quantity: number): number {
  if (!extraCharges?.active || !(extraCharges.charge > 0)) return 0;
  return extraCharges.chargeAllQty ? extraCharges.charge : extraCharges.charge / quantity;
}
