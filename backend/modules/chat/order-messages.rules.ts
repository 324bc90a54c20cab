import type { OrderMessage } from '#domain/chat/order-message';
import { hasPermission, isShopper, type Caller } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';
import { countCustomerMessage, messageTextSchema } from './chats.rules.ts';

type View = { access: 'all' } | { access: 'customer'; uid: string };

const canWriteAs = (caller: Caller, { author, userId }: OrderMessage) =>
  author === 'user'
    ? isShopper(caller) && caller.uid === userId
    : author === 'admin' && hasPermission(caller, 'admin-orders');

/** orders/{id}/messages/{messageId}: every message carries the order's `userId`, which decides who can read it. */
export const orderMessagesRules = {
  view: (caller): View | undefined => {
    if (hasPermission(caller, 'admin-orders')) return { access: 'all' };
    return isShopper(caller) ? { access: 'customer', uid: caller.uid } : undefined;
  },
  scope: view => (view.access === 'all' ? [] : [['userId', '==', view.uid]]),
  create: async (caller, change, tx) => {
    if (!canWriteAs(caller, change.after)) return false;
    const { author, msg, userId } = change.after;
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
    return canWriteAs(caller, before) && after.msg === before.msg;
  },
} satisfies Rules<OrderMessage, View>;
