import type { CartItem } from '../cart/cart-item.ts';
import type { MembershipSettings } from '../membership/membership-settings.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';
import { lineTax } from './line-amounts.ts';
import { unitsIn } from './pack.ts';
import { applyDiscount } from './discount.ts';
import { chargePerUnit, unitPrice, type UnitPrice } from './unit-price.ts';

/**
 * The line at the price of this moment. Its limits and whether it is on offer stay as the phone knows them: by what
 * differs there, the phone notices that the catalogue has changed.
 */
export function priceLine(
  line: CartItem,
  product: Product,
  buyer: PricingContext,
  isTaxed: boolean,
): OrderLine {
  const weight = line.pack?.weight ?? line.subData?.product?.variantValue;
  const entry = weight ? product.priceList?.find(entry => entry.weight === weight) : undefined;
  // A pack that the shop has given up keeps what it cost, and nobody can order it.
  if (weight && !entry) return withTax(line, isTaxed);

  const { price, mrpPrice, perPcPrice, extraCharge } =
    line.orderType === 'quotation'
      ? { price: 0, extraCharge: 0 }
      : line.orderType === 'subscription'
        ? subscribersPrice(line, product, entry)
        : unitPrice(product, { quantity: line.quantity, entry }, buyer, true);
  const { mrpPrice: _, ...others } = line;
  const priced: CartItem = {
    ...others,
    price,
    ...(mrpPrice !== undefined && { mrpPrice }),
    ...(line.pack && { pack: { ...line.pack, price, ...(perPcPrice !== undefined && { perPcPrice }) } }),
    gst: product.gst || 0,
    gstExclusive: product.gstExclusive ?? false,
    shippingWt: (entry ?? product).shippingWeight || 0,
    totalQty: (entry ? entry.totalQuantity : product.productQty) || '',
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    extraCharges: { ...product.extraCharges, charge: extraCharge * line.quantity },
  };
  return withTax(priced, isTaxed);
}

/** Terms and price are the shop's: the phone only says which plan. */
export function priceMembership(
  line: CartItem,
  { plans, active: _, ...terms }: MembershipSettings,
  isTaxed: boolean,
): OrderLine {
  const plan = plans.find(({ months }) => months === line.membershipSettings?.plan?.months);
  if (!plan) return withTax(line, isTaxed);
  const { mrpPrice: _old, ...others } = line;
  const isReduced = plan.discountedPrice < plan.price;
  const priced: CartItem = {
    ...others,
    price: isReduced ? plan.discountedPrice : plan.price,
    ...(isReduced && { mrpPrice: plan.price }),
    membershipSettings: { ...terms, plan },
    gst: 0,
    shippingWt: 0,
  };
  return withTax(priced, isTaxed);
}

/** Whoever takes a product regularly pays its list price less what the plan gives. */
function subscribersPrice(
  line: CartItem,
  product: Product,
  entry?: NonNullable<Product['priceList']>[number],
): UnitPrice {
  const { dailyDiscount, weeklyDiscount, monthlyDiscount } = product.subscription ?? {};
  const discounts = { daily: dailyDiscount, weekly: weeklyDiscount, monthly: monthlyDiscount };
  const percent = (line.subData && discounts[line.subData.type]) || 0;
  const extraCharge = chargePerUnit(product, line.quantity);
  const listPrice = entry ? entry.price * unitsIn(product, entry) : (product.prodPrice ?? 0);
  return {
    price: applyDiscount(listPrice, percent) + extraCharge,
    ...(percent && { mrpPrice: listPrice + extraCharge }),
    extraCharge,
  };
}

/** Without what an earlier order may have written on the line. */
function withTax(line: CartItem, isTaxed: boolean): OrderLine {
  const { couponDiscount, membershipDiscount, totalPieces, rating, vendorStatus, ...plain } =
    line as OrderLine;
  return { ...plain, gstObj: lineTax(line, isTaxed) };
}
