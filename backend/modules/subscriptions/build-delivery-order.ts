import type { WithId } from '#domain/cloud/values';
import type { Order, OrderAmounts, OrderPayment } from '#domain/order/order';
import { orderLineTotal } from '#domain/order/edit-order';
import type { OrderLine } from '#domain/order/order-line';
import { lineSubtotal } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { pickRecipient, type ProductSubscription } from '#domain/subscription/product-subscription';
import { deliveryPosition } from '../orders/checkout/order-fields.ts';

/** Builds the order of a subscription's next delivery: one day's units, at the prices that were agreed. */
export function buildDeliveryOrder(
  subscription: WithId<ProductSubscription>,
  { id, at, date }: { id: string; at: Date; date: Date },
): Order {
  const { purchaseOrderId, deliverySlot: { start, end } = {} } = subscription;
  const line = buildLine(subscription);
  const amounts = calculateAmounts(subscription, line);
  return {
    ...pickRecipient(subscription),
    ...deliveryPosition(subscription.address),
    ...amounts,
    orderId: null,
    orderType: 'subscription',
    subscription: { id: subscription.id, ...(purchaseOrderId && { purchaseOrderId }) },
    status: 'Confirmed',
    createdAt: at,
    timeline: { Confirmed: { time: at } },
    msgId: id,
    discount: 0,
    autoConfirmOrder: true,
    metaData: { source: 'android', inventoryManaged: true },
    products: [line],
    scheduledDate: date,
    scheduledTime: start && end ? { start, end } : '',
    instantDelivery: { selected: false },
    estimatedDeliveryTime: '',
    payment: buildPayment(subscription, amounts.totalAmountToPaid),
  };
}

/** The next delivery's part of an amount. Rounding the running total makes the parts add up to the amount exactly. */
function shareOf({ orderCreated, qtyPerDay, totalDeliveries }: ProductSubscription, amount = 0): number {
  const upTo = (units: number) => roundMoney((amount * units) / totalDeliveries);
  return roundMoney(upTo(orderCreated + qtyPerDay) - upTo(orderCreated));
}

/** A regular line, so that it takes stock and appears in its vendor's orders. */
function buildLine(subscription: ProductSubscription): OrderLine {
  const { orderType: _type, vendorStatus: _status, ...line } = subscription.line;
  const { gstObj, extraCharges, price, couponDiscount = 0, membershipDiscount = 0 } = line;
  const part = subscription.qtyPerDay / subscription.totalDeliveries;
  const weight = subscription.product.variantValue;
  return {
    ...line,
    quantity: subscription.qtyPerDay,
    // An order's lines are not rounded, only its totals.
    couponDiscount: couponDiscount * part,
    membershipDiscount: membershipDiscount * part,
    gstObj: { ...gstObj, total: gstObj.total * part },
    extraCharges: { ...extraCharges, charge: (extraCharges?.charge ?? 0) * part },
    ...(weight && { pack: { weight, variantType: 'variant', price } }),
  };
}

function calculateAmounts(subscription: ProductSubscription, line: OrderLine): OrderAmounts {
  const couponDiscount = shareOf(subscription, subscription.line.couponDiscount);
  const membershipDiscount = shareOf(subscription, subscription.line.membershipDiscount);
  const totalAmountToPaid = shareOf(subscription, subscription.amountPayable);
  const planDiscount = Math.max(0, subscription.totalMrp - roundMoney(orderLineTotal(subscription.line)));
  const discountOnMrp = shareOf(subscription, planDiscount);
  return {
    productsPrice: roundMoney(lineSubtotal(line)),
    totalMrp: roundMoney(totalAmountToPaid + discountOnMrp + couponDiscount + membershipDiscount),
    discountOnMrp,
    couponId: '',
    couponName: '',
    couponDiscount,
    membershipDiscount,
    defaultGst: shareOf(subscription, subscription.line.gstObj.total),
    delivery: 0,
    deliveryGstObj: { value: 0, total: 0 },
    totalAmountToPaid,
  };
}

/** After a direct checkout with cash there is no other order to collect it with, so each delivery collects its part. */
const buildPayment = ({ payment }: ProductSubscription, amount: number): OrderPayment =>
  payment?.mode === 'cash'
    ? { completed: false, mode: 'cash', details: { amount } }
    : { completed: true, mode: payment?.mode ?? null, details: null, status: 'completed' };
