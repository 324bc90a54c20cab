import type { ChatSide } from '#domain/chat/chat-message';
import type { OrderMessage } from '#domain/chat/order-message';
import { hasPermission, isShopper, type Caller } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';
import { countCustomerMessage, messageTextSchema } from './chats.rules.ts';

type View = { access: 'all' } | { access: 'customer'; uid: string };

/** Whether the caller can take this side in the thread about an order of the customer `userId`. */
export const canTakeSide = (caller: Caller, side: ChatSide, userId: string): boolean =>
  side === 'user'
    ? isShopper(caller) && caller.uid === userId
    : side === 'admin' && hasPermission(caller, 'admin-orders');

/** orders/{id}/messages/{messageId}: every message carries the order's `userId`, which decides who can read it. */
export const orderMessagesRules = {
  view: (caller): View | undefined => {
    if (hasPermission(caller, 'admin-orders')) return { access: 'all' };
    return isShopper(caller) ? { access: 'customer', uid: caller.uid } : undefined;
  },
  scope: view => (view.access === 'all' ? [] : [['userId', '==', view.uid]]),
  // Each message also updates its order.
  maxWritesPerBatch: 1,
  create: async (caller, change, tx) => {
    const { author, msg, userId } = change.after;
    if (!canTakeSide(caller, author, userId)) return false;
    const order = await tx.read(`orders/${change.ids[0]}`);
    change.after = { author, msg, userId, createdAt: tx.now };
    if (order?.userId !== userId || !messageTextSchema.safeParse(msg).success) return false;
    if (author === 'user') await countCustomerMessage(caller.uid, tx);
    return true;
  },
  // A client that missed the response sends its message again, and the stored one is kept.
  update: (caller, change) => {
    const { before, after } = change;
    change.after = before;
    return canTakeSide(caller, before.author, before.userId) && after.msg === before.msg;
  },
} satisfies Rules<OrderMessage, View>;
