import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { describeOrderEntry, type EntryLabel } from '../order-number.ts';

/** Tells the customer what has happened to items of an order, whose status stays, and links to the order. */
export async function sendOrderLink(order: WithId<Order>, label: EntryLabel, tx: Transaction): Promise<void> {
  const { userId, orderId } = order;
  const message = {
    type: 'link',
    message: await describeOrderEntry(label, order, tx),
    btns: [{ task: 'orderView', txt: await translateFor(userId, 'CHAT_BOT', 'view_order', tx) }],
    orderId: orderId!,
  } as const;
  await sendShopMessage(userId, message, tx);
}
