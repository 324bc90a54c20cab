import type { Order, OrderPayment } from '../order/order.ts';
import type { OrderLine } from '../order/order-line.ts';
import { orderLineTotal, unavailableLinePrice } from '../order/edit-order.ts';
import { lineListTotal, sum } from '../pricing/line-amounts.ts';
import { roundMoney, roundTo } from '../pricing/round-money.ts';
import type { StoredImage } from '../product/image.ts';
import type { DeliveryObstacle } from './delivery-obstacle.ts';
import type { SubscriptionPlan } from './subscription-plan.ts';

/** subscriptions/{id}. Written by the server; its owner and staff can change `active`. */
export interface ProductSubscription extends SubscriptionTerms, Recipient {
  createdAt: Date;
  user: { id: string; name: string };
  /** False while it is paused. */
  active: boolean;
  /** One day per delivery, past and future, in ascending order and in the shop's time zone: "2026-12-21". */
  ordersAt: readonly string[];
  /** Units ordered so far. It counts units because `totalDeliveries` does. */
  orderCreated: number;
  /** The document id of the order that bought it. Missing after a direct checkout. */
  purchaseOrderId?: string;
  /** Only after a direct checkout. */
  payment?: OrderPayment;
  /**
   * The last planned day that could not be supplied, and why. It waits as long as it is the next one, and has moved to the end
   * otherwise. `orderId` is the number of the order that bought the subscription.
   */
  postponed?: { day: string; reason: DeliveryObstacle; orderId?: number };
  /**
   * Set if its owner or staff have removed it before its last delivery. Staff still see it, because the customer can ask for
   * the rest of what was paid.
   */
  ended?: { at: Date; paid: number };
}

/** Whether the whole plan is charged with its purchase. After a direct checkout with cash, each delivery is paid on its own. */
export const isChargedInAdvance = ({ payment }: Pick<ProductSubscription, 'payment'>): boolean =>
  payment?.mode !== 'cash';

/** A plan with the product and the prices that were agreed. */
export interface SubscriptionTerms extends SubscriptionPlan {
  product: {
    productId: string;
    parentProductId?: string;
    variantValue?: string;
    prodName: string;
    coverPic?: StoredImage;
    prodPrice: number;
    discountedPrice: number;
  };
  /** Percent off the list price. */
  discount: number;
  totalMrp: number;
  offerDiscount: number;
  amountPayable: number;
  isCashAllowed: boolean;
  /** The priced line of the whole plan. Each delivery is a part of it. */
  line: OrderLine;
}

/** The fields that every delivery's order copies from its subscription. */
export type Recipient = Pick<
  Order,
  | 'userId'
  | 'userName'
  | 'address'
  | 'isPhoneVerified'
  | 'billingAddress'
  | 'customerGstNo'
  | 'region'
  | 'regionId'
  | 'vendorId'
  | 'storePickupObj'
>;

export function pickRecipient(source: Recipient): Recipient {
  const { userId, userName, address, billingAddress, customerGstNo, region, vendorId, storePickupObj } =
    source;
  const { isPhoneVerified, regionId } = source;
  // A pickup charge is paid once, with the purchase.
  const pickup = storePickupObj.storeAddress ? { ...storePickupObj, charges: 0 } : {};
  return {
    userId,
    userName,
    address,
    ...(isPhoneVerified !== undefined && { isPhoneVerified }),
    billingAddress,
    customerGstNo,
    region,
    ...(regionId && { regionId }),
    vendorId,
    storePickupObj: pickup,
  };
}

const chargedPrice = (line: OrderLine) => unavailableLinePrice(line, line.quantity);

/** A subscription that an order buys, with the index of its line. */
export interface PurchasedPlan {
  index: number;
  terms: SubscriptionTerms;
}

/**
 * Returns the terms of the subscriptions that an order buys, with the index of their line. Rounding the running total of all
 * lines makes their prices add up to what the order charges, so that it holds exactly what the deliveries cost.
 */
export function listPurchasedPlans(order: Order): PurchasedPlan[] {
  const { products, totalMrp, discountOnMrp, couponDiscount, membershipDiscount } = order;
  const charged = totalMrp - discountOnMrp - couponDiscount - membershipDiscount;
  const prices = products.map(chargedPrice);
  const upTo = (count: number) => roundMoney((charged * sum(prices.slice(0, count))) / (sum(prices) || 1));
  return products.flatMap((line, index) =>
    line.orderType === 'subscription'
      ? [{ index, terms: buildTerms(line, roundMoney(upTo(index + 1) - upTo(index))) }]
      : [],
  );
}

/** What an order charges for a subscription, without the days that were called off before they were paid. */
export const purchasedPlanPrice = (order: Order, { index, terms }: PurchasedPlan): number =>
  terms.amountPayable - unavailableLinePrice(order.products[index]!, order.unavailable?.[index] ?? 0);

/** Derives the terms from the priced line of a subscription that is bought without an order. */
export const toSubscriptionTerms = (line: OrderLine): SubscriptionTerms =>
  buildTerms(line, roundMoney(chargedPrice(line)));

/** `amountPayable` is what is charged, after every discount. */
function buildTerms({ subData, ...line }: OrderLine, amountPayable: number): SubscriptionTerms {
  const { productId, parentProductId, price, mrpPrice = price, quantity } = line;
  const listTotal = Math.max(lineListTotal(line, Boolean(line.gstObj.value)), orderLineTotal(line));
  const totalMrp = Math.max(roundMoney(listTotal), amountPayable);
  const listPrice = mrpPrice - (line.extraCharges?.charge ?? 0) / quantity;
  return {
    ...subData!,
    product: {
      ...subData!.product,
      productId,
      ...(parentProductId && { parentProductId }),
      prodName: line.name,
      coverPic: line.img,
      prodPrice: mrpPrice,
      discountedPrice: price,
    },
    discount: listPrice ? roundTo(2, ((mrpPrice - price) / listPrice) * 100) : 0,
    totalMrp,
    offerDiscount: roundMoney(totalMrp - amountPayable),
    amountPayable,
    isCashAllowed: line.isCod,
    line,
  };
}
