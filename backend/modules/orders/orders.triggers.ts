import { isDeepStrictEqual } from 'node:util';
import type { OrderStatusMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import { fieldOp } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { Vendor } from '#domain/vendor/vendor';
import type { Transaction } from '#backend/engine/store/transaction';
import { translate } from '#backend/services/translate';
import { voidedStatuses } from '../coupons/check-coupon.ts';
import { refundToWallet } from './refund.ts';
import { requiredReservations, noReservations } from './reservations.ts';
import { updateReservations } from './update-reservations.ts';
import { onWrite } from '#backend/engine/store/trigger';

const hour = 60 * 60_000;

/** Gives an order its number, and takes from the shop's shelves what belongs to it. */
export const onOrderCreated = onWrite<Order>(
  'orders/{id}',
  async ({ before, after: order, path, ids }, tx) => {
    if (before || !order || order.orderId) return;
    const [orderId] = ids as [string];
    const { userId, products } = order;
    const held = requiredReservations(order);
    const ledger = await updateReservations(
      { orderId, userId, before: noReservations, ledger: noReservations, after: held, isNew: true },
      tx,
    );
    const sellers = [...new Set(products.map(({ vendorId }) => vendorId).filter(id => id))];
    const number = await tx.nextCounter('orders');
    await tx.update(path, {
      orderId: number,
      'timeline.Pending': { time: tx.now },
      ledger,
      vendorIds: [...new Set([...sellers, order.vendorId].filter(id => id))],
      ...(sellers.length && {
        products: products.map(forSeller),
        vendors: await Promise.all(sellers.map(id => asSeller(id, tx))),
      }),
    });
    for (const seller of sellers) await tellSeller(seller, orderId, order, tx);
    await noteOrder(order, number, tx);
    if (order.payment.status === 'pending')
      await tx.enqueue('orderNotPaid', orderId, new Date(tx.now.getTime() + hour));
  },
);

const forSeller = (line: OrderLine): OrderLine =>
  line.vendorId
    ? { ...line, vendorStatus: { id: line.vendorId, status: 'notSet', unavailableQty: 0 } }
    : line;

async function asSeller(id: string, tx: Transaction): Promise<NonNullable<Order['vendors']>[number]> {
  const vendor = await tx.read<Vendor>(`features/multiVendor/vendors/${id}`);
  return { id, status: 'notSet', vendor: { name: vendor?.name ?? '' } };
}

/** Each seller has a list of the orders to get ready, with nothing of other sellers in it. */
const tellSeller = (seller: string, orderId: string, { createdAt, products }: Order, tx: Transaction) =>
  tx.set(`features/multiVendor/vendors/${seller}/orders/${orderId}`, {
    order: { id: orderId, createdAt },
    products: products
      .filter(({ vendorId, orderType }) => vendorId === seller && orderType !== 'subscription')
      .map(({ productId, pack }) => ({ id: productId, ...(pack && { pack: { weight: pack.weight } }) })),
  });

async function noteOrder({ userId, msgId }: Order, orderId: number, tx: Transaction): Promise<void> {
  const path = `chats/${userId}`;
  const thread = await tx.read<ChatThread>(path);
  if (!thread) return;
  await tx.set(`${path}/messages/${msgId}`, {
    type: 'order',
    author: 'user',
    status: 'Pending',
    orderId,
    createdAt: tx.now,
    isRead: thread.adminActive,
    published: true,
  } satisfies OrderStatusMessage);
  await tx.update(path, {
    lastMessage: await translate('ADMIN_CHAT', 'new_order_placed', tx),
    lastMessageAt: tx.now,
    totalMsgs: fieldOp.increment(1),
    unreadMsgs: fieldOp.increment(thread.adminActive ? 0 : 1),
  });
}

/** What an order needs no more goes back to the others and to the shopper, and what it needs anew is taken. */
export const onOrderUpdated = onWrite<Order>(
  'orders/{id}',
  async ({ before, after: order, path, ids }, tx) => {
    if (!before?.ledger || !order?.ledger) return;
    const [orderId] = ids as [string];
    const [wasHeld, held] = [requiredReservations(before), requiredReservations(order)];
    const isMoved = !isDeepStrictEqual(wasHeld, held);
    const { userId, ledger, status, timeline } = order;
    const moved = isMoved
      ? await updateReservations({ orderId, userId, before: wasHeld, ledger, after: held, isNew: false }, tx)
      : {};
    const isOver = status !== before.status && voidedStatuses.includes(status);
    const paid = isOver && ledger.paid ? { paid: await refundToWallet(order, orderId, tx) } : {};
    await tx.update(path, {
      ledger: { ...ledger, ...moved, ...paid },
      ...(!timeline?.[status] && { [`timeline.${status}`]: { time: tx.now } }),
    });
  },
);
