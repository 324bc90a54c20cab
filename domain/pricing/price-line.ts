import type { CartItem } from '../cart/cart-item.ts';
import { refreshMembershipItem } from '../membership/membership-item.ts';
import type { MembershipSettings } from '../membership/membership-settings.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { findPack } from '../product/find-pack.ts';
import { stockOf } from '../product/stock.ts';
import type { PricingContext } from './pricing-context.ts';
import { lineTax } from './line-amounts.ts';
import { listPrice } from './list-price.ts';
import { unitsPerEntry } from './pack.ts';
import { applyDiscount } from './discount.ts';
import { chargePerUnit, unitPrice, type UnitPrice } from './unit-price.ts';

/**
 * Reprices a line from the current product. Quantity limits and `status` keep the client's values: the client
 * detects catalog changes by comparing them.
 */
export function priceLine(
  line: CartItem,
  product: Product,
  pricing: PricingContext,
  isTaxed: boolean,
): OrderLine {
  const weight = line.pack?.weight ?? line.subData?.product?.variantValue;
  const entry = findPack(product, weight);
  // A pack that was removed keeps its old price and cannot be ordered.
  if (weight && !entry) return withTax(line, isTaxed);

  const { price, mrpPrice, perPcPrice, extraCharge } =
    line.orderType === 'quotation'
      ? { price: 0, extraCharge: 0 }
      : line.orderType === 'subscription'
        ? subscriptionPrice(line, product, entry, pricing, true)
        : unitPrice(product, { quantity: line.quantity, entry }, pricing, true);
  const { mrpPrice: _, ...rest } = line;
  const priced: CartItem = {
    ...rest,
    price,
    ...(mrpPrice !== undefined && { mrpPrice }),
    ...(line.pack && { pack: { ...line.pack, price, ...(perPcPrice !== undefined && { perPcPrice }) } }),
    gst: product.gst || 0,
    gstExclusive: product.gstExclusive ?? false,
    shippingWt: (entry ?? product).shippingWeight || 0,
    totalQty: stockOf(product, entry),
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    extraCharges: { ...product.extraCharges, charge: extraCharge * line.quantity },
  };
  return withTax(priced, isTaxed);
}

/** Prices a membership line. Benefits and price come from the settings; the client only selects the plan. */
export const priceMembership = (line: CartItem, settings: MembershipSettings, isTaxed: boolean): OrderLine =>
  withTax({ ...refreshMembershipItem(line, settings), gst: 0, shippingWt: 0 }, isTaxed);

/**
 * A subscription costs the list price minus the discount for its frequency, but never more than one delivery costs without
 * it. A limited-time deal does not count, because it ends before the subscription. Checkout adds the extra charge.
 */
export function subscriptionPrice(
  line: CartItem,
  product: Product,
  entry: PriceListEntry | undefined,
  pricing: PricingContext,
  isCheckout: boolean,
): UnitPrice {
  const { dailyDiscount, weeklyDiscount, monthlyDiscount } = product.subscription ?? {};
  const discounts = { daily: dailyDiscount, weekly: weeklyDiscount, monthly: monthlyDiscount };
  const percent = (line.subData && discounts[line.subData.type]) || 0;
  const extraCharge = isCheckout ? chargePerUnit(product, line.quantity) : 0;
  const fullPrice = (listPrice(product, entry) ?? 0) * (entry ? unitsPerEntry(product, entry) : 1);
  const { deal: _, ...withoutDeal } = product;
  const delivery = { quantity: line.subData?.qtyPerDay ?? line.quantity, entry };
  const regular = unitPrice(withoutDeal, delivery, pricing);
  const plan = {
    price: Math.min(applyDiscount(fullPrice, percent), regular.price) + extraCharge,
    extraCharge,
  };
  // A price slab replaces the extra charge, and a retailer's discount applies to it, too.
  const once = unitPrice(withoutDeal, delivery, pricing, isCheckout);
  const best = once.price < plan.price ? once : plan;
  const mrpPrice = fullPrice + best.extraCharge;
  return {
    price: best.price,
    ...(best.price < mrpPrice && { mrpPrice }),
    extraCharge: best.extraCharge,
  };
}

/** Adds the tax breakdown and strips fields left over from an earlier order. */
function withTax(line: CartItem, isTaxed: boolean): OrderLine {
  const { couponDiscount, membershipDiscount, totalPieces, rating, vendorStatus, ...rest } =
    line as OrderLine;
  return { ...rest, gstObj: lineTax(line, isTaxed) };
}
