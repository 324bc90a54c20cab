import type { PriceListEntry, Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';
import { listPrice } from './list-price.ts';
import { unitsPerEntry } from './pack.ts';
import { applyDiscount, discountPercent } from './discount.ts';
import { findPriceSlab } from './slab.ts';

export interface UnitPrice {
  price: number;
  /** The list price. Set only when the price is discounted. */
  mrpPrice?: number;
  /** For "pieces": the price per piece. */
  perPcPrice?: number;
  /** The product's extra charge that is included in `price`. */
  extraCharge: number;
}

interface ProductSelection {
  quantity: number;
  /** The selected pack, if the product is sold in packs. */
  entry?: PriceListEntry;
}

/**
 * Calculates the user's price for one piece or pack, in this order: the base or price list price; the product's extra
 * charge (at checkout only); a matching price slab, which replaces both; a deal or retailer discount, unless the slab is
 * cheaper. Client and server compare the result exactly, so both must use this function.
 */
export function unitPrice(
  product: Product,
  { quantity, entry }: ProductSelection,
  pricing: PricingContext,
  isCheckout = false,
): UnitPrice {
  const pieces = entry ? unitsPerEntry(product, entry) : 1;
  const slab = findPriceSlab(product, quantity, entry?.weight);
  const extraCharge = isCheckout && !slab ? chargePerUnit(product, quantity) : 0;

  // Deals are taken off the list price, so it is never below the slab's price: `mrp` may be 0, or given per piece.
  const base = slab
    ? { price: slab.price * pieces, mrpPrice: Math.max(slab.mrp || 0, slab.price * pieces) }
    : withCharge(basePrice(product, entry, pieces), extraCharge);
  const isPieces = entry && product.variantType === 'pieces';
  const perPcPrice = isPieces ? { perPcPrice: entry.discountedPrice || entry.price } : {};

  const percent = discountPercent(product, pricing);
  if (!percent) return { ...base, ...perPcPrice, extraCharge };
  const fullPrice = base.mrpPrice ?? base.price;
  const discounted = applyDiscount(fullPrice, percent);
  const price = slab ? Math.min(base.price, discounted) : discounted;
  return { price, mrpPrice: fullPrice, ...perPcPrice, extraCharge };
}

function basePrice(
  product: Product,
  entry: PriceListEntry | undefined,
  pieces: number,
): { price: number; mrpPrice?: number } {
  const price = listPrice(product, entry) ?? 0;
  const discountedPrice = Number((entry ?? product).discountedPrice);
  return discountedPrice && discountedPrice !== price
    ? { price: discountedPrice * pieces, mrpPrice: price * pieces }
    : { price: price * pieces };
}

const withCharge = ({ price, mrpPrice }: { price: number; mrpPrice?: number }, charge: number) => ({
  price: price + charge,
  ...(mrpPrice !== undefined && { mrpPrice: mrpPrice + charge }),
});

export function chargePerUnit({ extraCharges }: Product, quantity: number): number {
  // An import can leave a text, which would be appended to the price.
  const charge = Number(extraCharges?.charge);
  if (!extraCharges?.active || !(charge > 0)) return 0;
  return extraCharges.chargeAllQty ? charge : charge / quantity;
}
