import { isDeepStrictEqual } from 'node:util';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import type { Order } from '#domain/order/order';
import { isWhollyUnavailable } from '#domain/order/edit-order';
import { isOpenOrder, isUnderWay, voidedStatuses } from '#domain/order/order-status';
import type { OrderLine } from '#domain/order/order-line';
import { vendorLines, type VendorOrder } from '#domain/vendor/vendor-order';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { findProductCopies } from '../catalog/product-copies.triggers.ts';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { refundCancelledOrder } from './refund.ts';
import { markMissingGifts } from './reserve-again.ts';
import { requiredReservations, noReservations, suppliedStock, type Reservations } from './reservations.ts';
import { findSoldOut, pendingReservations, updateReservations } from './update-reservations.ts';
import { onWrite } from '#backend/engine/store/trigger';

const PAYMENT_TIMEOUT_MS = 60 * 60_000;

/** Numbers a new order, makes its reservations, notifies vendors and staff, and schedules the payment timeout. */
export const onOrderCreated = onWrite('orders/{id}', async ({ before, after: order, path, ids }, tx) => {
  if (before || order.orderId) return;
  const [orderDocId] = ids as [string];
  const { userId, products } = order;
  const required = requiredReservations(order);
  const [orderNumber] = await Promise.all([tx.nextCounter('orders'), prefetchProductCopies(required, tx)]);
  // A subscription's delivery is owed in any case. Staff cancel it if they cannot supply it.
  const isOwed = !!order.subscription;
  const ledger = await updateReservations(
    {
      orderDocId,
      userId,
      before: noReservations,
      ledger: noReservations,
      after: required,
      requiresStock: !isOwed,
    },
    tx,
  );
  const lineVendorIds = [...new Set(products.map(({ vendorId }) => vendorId).filter(id => id))];
  await tx.update(path, {
    orderId: orderNumber,
    'timeline.Pending': { time: tx.now },
    ledger,
    vendorIds: [...new Set([...lineVendorIds, order.vendorId].filter(id => id))],
    ...(lineVendorIds.length && {
      products: products.map(withVendorStatus),
      vendors: await Promise.all(lineVendorIds.map(id => loadOrderVendor(id, tx))),
    }),
  });
  for (const vendor of lineVendorIds) await addVendorOrder(vendor, orderDocId, order, tx);
  // Nobody has placed a subscription's delivery. Each would notify all staff at midnight.
  if (!order.subscription)
    await sendShopMessage(
      userId,
      { type: 'order', author: 'user', status: 'Pending', orderId: orderNumber, id: order.msgId },
      tx,
    );
  if (order.payment.status === 'pending')
    await tx.enqueue('expirePayment', orderDocId, new Date(tx.now.getTime() + PAYMENT_TIMEOUT_MS));
});

/** Loads together what the stock changes would otherwise read one by one. */
async function prefetchProductCopies({ stock }: Reservations, tx: Transaction): Promise<void> {
  const productIds = stock.map(({ product }) => product.split('/')[1]!);
  await tx.prefetch(await findProductCopies(productIds, tx));
}

const withVendorStatus = (line: OrderLine): OrderLine =>
  line.vendorId
    ? { ...line, vendorStatus: { id: line.vendorId, status: 'notSet', unavailableQty: 0 } }
    : line;

async function loadOrderVendor(id: string, tx: Transaction): Promise<NonNullable<Order['vendors']>[number]> {
  const vendor = await tx.read(`features/multiVendor/vendors/${id}`);
  return { id, status: 'notSet', vendor: { name: vendor?.name ?? '' } };
}

/** Adds the order to a vendor's own order list, with only that vendor's products. */
async function addVendorOrder(
  vendorId: string,
  orderDocId: string,
  order: Order,
  tx: Transaction,
): Promise<void> {
  const products = vendorLines(order, vendorId).map(({ productId, pack }) => ({
    id: productId,
    ...(pack && { pack: { weight: pack.weight } }),
  }));
  const entry: VendorOrder = { order: { id: orderDocId, createdAt: order.createdAt }, products };
  if (products.length) await tx.set(`features/multiVendor/vendors/${vendorId}/orders/${orderDocId}`, entry);
}

/** Updates the reservations and timeline of a changed order, and refunds it if it was cancelled or rejected. */
export const onOrderUpdated = onWrite('orders/{id}', async ({ before: stored, after, path, ids }, tx) => {
  if (!stored?.ledger || !after?.ledger) return;
  const [orderDocId] = ids as [string];
  // Others may have got the free products since the payment failed. They are marked unavailable, as if it had been known then.
  const isReservedAgain =
    isReleasedByFailedPayment(stored) && isOpenOrder(after) && !isReleasedByFailedPayment(after);
  const unavailable = isReservedAgain ? await markMissingGifts(after, tx) : after.unavailable;
  const order = { ...after, ...(unavailable && { unavailable }) };
  const before = isReservedAgain ? { ...stored, unavailable } : stored;
  // An agent can also take a pending order with them.
  const isConfirmed = before.status === 'Pending' && isUnderWay(order);
  const previouslyRequired = isConfirmed
    ? pendingReservations(before, order.products)
    : requiredReservations(before);
  const required = requiredReservations(order);
  const { userId, status, timeline, payment } = order;
  const { ledger } = after;
  const isVoided = status !== before.status && voidedStatuses.includes(status);
  const reservations: Partial<Reservations> = !isDeepStrictEqual(previouslyRequired, required)
    ? await updateReservations(
        {
          orderDocId,
          userId,
          before: previouslyRequired,
          ledger,
          after: required,
          // Units that are marked unavailable need no stock, so that the rest can be confirmed.
          requiresStock: isConfirmed && (isReleasedByFailedPayment(before) || before.payment.completed),
          spared: isReleasedByFailedPayment(order) ? suppliedStock(order) : [],
        },
        tx,
      )
    : {};
  const isReportedAsPaid = isReleasedByFailedPayment(before) && status === 'Pending' && payment.completed;
  await tx.update(path, {
    ...(isReservedAgain && !isDeepStrictEqual(unavailable, after.unavailable ?? {}) && { unavailable }),
    ...Object.fromEntries(Object.entries(reservations).map(([name, value]) => [`ledger.${name}`, value])),
    ...(isReportedAsPaid && { 'ledger.soldOut': await findSoldOut(order, reservations.stock ?? [], tx) }),
    ...(!timeline?.[status] && { [`timeline.${status}`]: { time: tx.now } }),
  });
  if (isVoided) await refundCancelledOrder(orderDocId, tx);
  if (isOpenOrder(order) && isWhollyUnavailable(order)) await cancelEmptyOrder(order, path, tx);
});

/** There is nothing left to deliver, so the customer does not pay for the delivery either. */
async function cancelEmptyOrder({ userId, orderId }: Order, path: `orders/${string}`, tx: Transaction) {
  const reason = await translateFor(userId, 'SHARED', 'unavailable_products', tx);
  await tx.update(path, { status: 'Cancelled', cancelData: { reason, by: 'Store' } });
  await sendShopMessage(userId, { type: 'order', status: 'Cancelled', orderId: orderId! }, tx);
}
