import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { cancelDeadline, isCancellableByCustomer } from '#domain/order/cancel-window';
import { changePieces, changesPieces, exceedsMaxPieces, MAX_PIECES_PER_LINE } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { awaitsPrice, isPayable, orderBalance } from '#domain/order/order-balance';
import { isOpenOrder, orderStatuses } from '#domain/order/order-status';
import {
  canChangeStatus,
  canEverSetStatus,
  MAX_ORDER_NOTE_LENGTH,
  type StatusChangeRequest,
  type StatusChangeResult,
} from '#domain/order/status-transitions';
import { readSettings } from '#domain/settings/read-settings';
import { applySavedShortages } from '#domain/vendor/vendor-order';
import { isShopper, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { isStillOffered } from '../../payments/order/check-offer.ts';
import { recordReportedPayment } from '../../payments/order/record-payment.ts';
import {
  findOrder,
  handlesOrders,
  lineCountsSchema,
  managesOrders,
  orderNumberSchema,
} from './find-order.ts';

const noteSchema = z.string().max(MAX_ORDER_NOTE_LENGTH).optional();

/** Moves an order to another status. Returns have their own function, because they come with a refund. */
export const changeStatus = callable({
  name: 'orders-changeStatus',
  allow: caller => handlesOrders(caller) || isShopper(caller),
  input: z.object({
    orderId: orderNumberSchema,
    status: z.enum(orderStatuses).exclude(['Pending', 'Returned']),
    from: z.enum(orderStatuses).optional(),
    reason: noteSchema,
    message: noteSchema,
    pieces: lineCountsSchema(z.int().min(1).max(MAX_PIECES_PER_LINE)).optional(),
  }),
  run: (request, { caller, backend: { store } }) =>
    store.transaction(async tx =>
      changeOrderStatus(await findOrder(request.orderId, caller, tx), request, caller, tx),
    ),
});

/**
 * Applies a transition and posts its chat note. The order's triggers update timeline, stock and wallet in the same
 * transaction. A repeated request succeeds without changing anything.
 */
export async function changeOrderStatus(
  order: WithId<Order>,
  request: StatusChangeRequest,
  caller: Caller,
  tx: Transaction,
): Promise<StatusChangeResult> {
  const { status, from = order.status, pieces = {} } = request;
  const { role } = caller;
  if (role === 'guest' || !canEverSetStatus(role, status))
    throw new ApiError('denied', `Not allowed to set the status ${status}`);
  // A payment can confirm the order first, in which case the changed pieces have not been applied.
  if (order.status === status) return { success: !changesPieces(order, pieces), status };
  // The customer may have paid since staff entered the pieces.
  if (from !== order.status || !canChangeStatus(order, role, status) || exceedsMaxPieces(order, pieces))
    return { success: false, status: order.status };
  if (isShopper(caller) && status === 'Cancelled' && !(await canStillCancel(order, tx)))
    return { success: false, status: order.status };
  if (isOpenOrder({ status }) && awaitsPrice(order))
    throw new ApiError('conflict', 'The quotation has no prices yet');

  if (status === 'Delivered' && !order.payment.completed) {
    const { due, cashToCollect } = orderBalance(order);
    // Agents record the cash in a separate step. A payment that the customer has reported is checked first.
    if (due === 0 || (cashToCollect && !order.claim && managesOrders(caller)))
      await recordReportedPayment(order, tx);
  }
  const fields = await buildFields(order, request, caller, tx);
  await tx.update(`orders/${order.id}`, { status, ...fields });
  const changed = { ...order, ...fields, status };
  // The customer could not pay nothing.
  const isFree = status === 'Confirmed' && !order.payment.completed && orderBalance(changed).due === 0;
  if (isFree) await recordReportedPayment(changed, tx);
  const author = isShopper(caller) ? 'user' : 'admin';
  // The note of a confirmed order asks for its payment.
  const isPaid = status === 'Confirmed' && (order.payment.completed || isFree);
  const note = {
    type: 'order',
    status: isPaid ? 'PaymentMsg' : status,
    orderId: request.orderId,
    author,
  } as const;
  await sendShopMessage(order.userId, note, tx);
  return { success: true, status };
}

/**
 * Whether the customer can still cancel. The time limit does not apply to an order that awaits payment and has changed since,
 * because the customer can neither pay nor change it.
 */
async function canStillCancel(order: WithId<Order>, tx: Transaction): Promise<boolean> {
  const { cancelTimeForUser } = await readSettings(tx, 'settings/store');
  const isInTime = tx.now.getTime() < cancelDeadline(order.createdAt, cancelTimeForUser);
  if (isInTime && isCancellableByCustomer(order)) return true;
  return order.payment.mode !== 'cash' && isPayable(order) && !(await isStillOffered(order, tx));
}

/** Returns the fields that are stored together with the new status. */
async function buildFields(
  order: Order,
  { status, reason = '', message, pieces = {} }: StatusChangeRequest,
  caller: Caller,
  tx: Transaction,
): Promise<Partial<Order>> {
  switch (status) {
    case 'Confirmed':
      return changePieces(order, pieces);
    case 'Cancelled':
      return { cancelData: { reason, by: await describeCaller(caller, tx) } };
    case 'Dispatched':
      return {
        ...applySavedShortages(order),
        ...(message !== undefined && managesOrders(caller) && { message }),
      };
    case 'Delivered':
      return order.deliveryStatus === 'inProgress' ? { deliveryStatus: 'delivered' } : {};
    case 'Rejected':
      return {};
  }
}

async function describeCaller({ uid, role }: Caller, tx: Transaction): Promise<string> {
  const user = await tx.read(`users/${uid}`);
  return `${user?.name ?? ''} (${role === 'admin' ? 'Store' : role === 'user' ? 'User' : role})`;
}
