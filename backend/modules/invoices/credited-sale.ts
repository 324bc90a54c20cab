import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { unavailableLinePrice } from '#domain/order/edit-order';
import type { OrderLine } from '#domain/order/order-line';
import { outlastsOrder } from '#domain/order/returned-units';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { endsSubscriptions } from '#domain/subscription/ends-subscriptions';
import { purchasedPlansPrice } from '#domain/subscription/product-subscription';
import type { DocumentStore } from '#backend/engine/store/store';
import { listPurchasedDeliveries, purchasedSubscriptionId } from '../subscriptions/purchased-deliveries.ts';

export interface CreditedSale {
  /** The order, with only what is taken back. */
  sale: Order;
  /** The order whose invoice lists it. */
  invoicedOrder: Order;
}

/**
 * Returns what the credit note of an order takes back. The invoice of a purchase covers all deliveries of its subscriptions.
 * Those that already have an order are credited on their own if they are cancelled or returned.
 */
export async function loadCreditedSale(
  order: WithId<Order>,
  store: Pick<DocumentStore, 'read' | 'list'>,
): Promise<CreditedSale> {
  const purchaseOrderId = order.subscription?.purchaseOrderId;
  const purchase = purchaseOrderId && (await store.read(`orders/${purchaseOrderId}`));
  if (purchase) return { sale: order, invoicedOrder: purchase };
  const { products } = order;
  if (!products.some(({ orderType }) => orderType === 'subscription' || orderType === 'membership'))
    return { sale: order, invoicedOrder: order };

  const deliveries = await listPurchasedDeliveries(order.id, order.userId, store);
  /** Counts the units that are not taken back with this order. */
  const countKept = (line: OrderLine, index: number): number => {
    if (outlastsOrder(line, order)) return line.quantity;
    const id = purchasedSubscriptionId(order, index);
    const ofLine = deliveries.filter(({ subscription }) => subscription?.id === id);
    return sum(ofLine.map(({ products }) => products[0]!.quantity));
  };
  const kept = products.map(countKept);
  const membership = products.find(line => line.orderType === 'membership' && outlastsOrder(line, order));
  const keptPrices = [
    membership ? unavailableLinePrice(membership, 1) : 0,
    ...(endsSubscriptions(order)
      ? deliveries.map(({ totalAmountToPaid }) => totalAmountToPaid)
      : [purchasedPlansPrice(order)]),
  ];
  const sale = {
    ...order,
    products: products.map((line, index) => (kept[index] ? without(line, kept[index]) : line)),
    totalAmountToPaid: roundMoney(order.totalAmountToPaid - sum(keptPrices)),
  };
  return { sale, invoicedOrder: order };
}

function without(line: OrderLine, units: number): OrderLine {
  const share = 1 - units / line.quantity;
  return {
    ...line,
    quantity: line.quantity - units,
    couponDiscount: (line.couponDiscount ?? 0) * share,
    membershipDiscount: (line.membershipDiscount ?? 0) * share,
    gstObj: { ...line.gstObj, total: line.gstObj.total * share },
  };
}
