import type { ChatSide } from '#domain/chat/chat-message';
import { displayName, readerFields } from '#domain/chat/chat-thread';
import { fieldOp } from '#domain/cloud/values';
import type { NotificationLinkType } from '#domain/links/banner-link';
import { readSettings } from '#domain/settings/read-settings';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import type { PushNotification } from '#backend/integrations/push/push-service';
import { translateFor } from '#backend/services/translate';
import { summarizeForInbox, summarizeMessage } from './message-summary.ts';
import { enqueuePush } from './push-to-users.job.ts';
import { countUnreadOrderMessage } from './unread-order-messages.ts';

/**
 * Updates the thread when a message is published: its summary, and the recipient's unread counter unless the recipient
 * has the chat open. A recipient who is away also gets a push notification.
 */
export const onChatMessage = onWrite(
  'chats/{uid}/messages/{id}',
  async ({ before, after: message, path, ids: [uid] }, tx) => {
    if (!message?.published || before?.published) return;
    const thread = await tx.read(`chats/${uid}`);
    if (!thread) return;
    const recipient = readerFields[message.author === 'user' ? 'admin' : 'user'];
    const isSeen = thread[recipient.active];
    const summary = await summarizeForInbox(message, tx);
    // Later messages can overtake an image message while it uploads.
    const isNewest = !(thread.lastMessageAt > message.createdAt);

    await tx.update(`chats/${uid}`, {
      ...(summary !== undefined && { totalMsgs: fieldOp.increment(1) }),
      ...(summary !== undefined && isNewest && { lastMessage: summary, lastMessageAt: message.createdAt }),
      ...(!isSeen && { [recipient.unread]: fieldOp.increment(1) }),
    });
    if (isSeen) return tx.update(path, { isRead: true });
    // A message about an order has a notification of its own, which leads to the order.
    const isPointer = message.type === 'order' && message.status === 'newMessage';
    if (summary === undefined || isPointer) return;

    const { userIds, ...notification }: { userIds: string[] } & PushNotification =
      message.author === 'user'
        ? {
            userIds: await findStaff('admin-home', tx),
            title: displayName(thread),
            body: summary,
            link: { type: 'userMsg', ids: [uid] },
          }
        : {
            userIds: [uid!],
            title: (await readSettings(tx, 'settings/environment')).storeName,
            body: (await summarizeMessage(message, (...label) => translateFor(uid!, ...label, tx)))!,
            link: { type: 'adminMsg' },
          };
    await enqueuePush(await filterReachable(userIds, tx), notification, tx);
  },
);

const orderChatLinkTypes: Readonly<Record<ChatSide, NotificationLinkType>> = {
  user: 'userOrderMsg',
  admin: 'adminOrderMsg',
};

/** Counts a message in an order's own thread as unread, and notifies the other side. The notification opens the order. */
export const onOrderMessage = onWrite(
  'orders/{id}/messages/{messageId}',
  async ({ before, after: message, ids: [id] }, tx) => {
    const order = message && !before ? await tx.read(`orders/${id}`) : undefined;
    if (!message || !order) return;
    await countUnreadOrderMessage(order, message.author, tx);
    const { orderIdPrefix, storeName } = await readSettings(tx, 'settings/environment');
    const isFromCustomer = message.author === 'user';
    const userIds = isFromCustomer ? await findStaff('admin-orders', tx) : [order.userId];
    const title = `${isFromCustomer ? order.userName : storeName} (${orderIdPrefix}${String(order.orderId)})`;
    const link = { type: orderChatLinkTypes[message.author], ids: [String(order.orderId)] };
    await enqueuePush(await filterReachable(userIds, tx), { title, body: message.msg, link }, tx);
  },
);

/** Returns the administrators and the active managers with the permission. `adminOnly` leaves out the managers. */
export async function findStaff(
  permission: ManagerPermission | 'adminOnly',
  tx: Transaction,
): Promise<string[]> {
  const [staff, managers] = await Promise.all([
    tx.list('users', { where: [['role', 'in', ['admin', 'manager']]] }),
    tx.list('features/managers/managersList'),
  ]);
  const isPermitted = (uid: string) =>
    permission !== 'adminOnly' &&
    managers.some(({ id, active, permissions }) => id === uid && active && permissions?.includes(permission));
  return staff.filter(({ id, role }) => role === 'admin' || isPermitted(id)).map(({ id }) => id);
}

/** Keeps the users who have a registered device and are not blocked. */
export async function filterReachable(uids: readonly string[], tx: Transaction): Promise<string[]> {
  const users = await Promise.all(uids.map(uid => tx.read(`users/${uid}`)));
  return users.flatMap(user => (user?.deviceTokens?.length && user.active !== false ? [user.id] : []));
}
