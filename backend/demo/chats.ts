import { messagesPath, type ChatMessage, type OrderNoteStatus } from '#domain/chat/chat-message';
import { orderMessagesPath, type OrderMessage } from '#domain/chat/order-message';
import type { Order } from '#domain/order/order';
import { isPayable } from '#domain/order/order-balance';
import type { WithId } from '#domain/cloud/values';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import type { ShopMessage } from '#backend/modules/chat/send-shop-message';
import { bannerImage, pileImage } from './images/urls.ts';
import { slugify } from './records.ts';
import { demoUsers } from './users.ts';

const offset = (time: Date, minutes: number) => new Date(time.getTime() + minutes * 60_000);
const HOUR_MS = 3_600_000;

/** Messages older than this have been read. */
const UNREAD_HOURS = 3;

type Content<Message = ChatMessage> = Message extends unknown
  ? Omit<Message, 'createdAt' | 'isRead' | 'published'>
  : never;
type DemoMessage = Content & Pick<ShopMessage, 'id'> & { createdAt: Date };
type Script = readonly (readonly [hoursAgo: number, content: Content])[];

const fromUser = (message: string): Content => ({ type: 'txt', author: 'user', message });
const fromShop = (message: string): Content => ({ type: 'txt', author: 'admin', message });
const photos = (author: 'user' | 'admin', ...subjects: string[]): Content => ({
  type: 'image',
  author,
  imageCount: subjects.length,
  images: subjects.map(subject => pileImage(subject, 'fdf0dc')),
});

const broadcast: Content = {
  type: 'broadcast',
  author: 'admin',
  title: 'Mango season is here',
  message: 'The first Alphonso mangoes have arrived. They will not last long.',
  images: [bannerImage('ffe9b8', '🍍', '🍓', '🥭')],
};

const { shopper, shopperWithLongName, shopperWithoutAddress, vendor } = demoUsers;

const scripts: Readonly<Record<string, Script>> = {
  [shopper.uid]: [
    [200, fromUser('Two of the apples were bruised this time.')],
    [199.9, photos('user', '🍎', '🍏')],
    [199, fromShop('We are sorry, Asha. We will add four fresh ones to your next order, free of charge.')],
    [72, broadcast],
    [
      30,
      {
        type: 'link',
        author: 'admin',
        message: 'Strawberries, Mahabaleshwar is back in stock.',
        btns: [{ task: 'productView', txt: 'View' }],
        productId: slugify('Strawberries, Mahabaleshwar'),
      },
    ],
    [0.9, fromUser('Could you pack the soft fruit on top?')],
    [0.8, fromShop('Of course! It goes in last.')],
  ],
  [shopperWithLongName.uid]: [
    [72, broadcast],
    [4.5, fromUser('I need a fruit basket for a housewarming on Sunday. What do you have?')],
    [4.2, photos('admin', '🥭', '🍇', '🍍', '🍓', '🥝', '🍊')],
    [4.1, fromShop('All of these came in this morning. A basket of six kinds is ₹899.')],
    [0.3, fromUser('Lovely. Can you make it like the one on www.example.com/baskets?')],
  ],
  [shopperWithoutAddress.uid]: [
    [72, broadcast],
    [2.1, fromUser('Hi')],
    [2, fromUser('Do you deliver to Kakkanad?')],
  ],
  [vendor.uid]: [
    [50, fromUser('The new cardamom harvest will reach you on Monday.')],
    [49, fromShop('Thank you. Please bring the invoice along.')],
  ],
};

/** The notes that an order's history would have produced. */
function orderNotes(order: WithId<Order>): DemoMessage[] {
  const note = (status: OrderNoteStatus, createdAt: Date, author: 'user' | 'admin' = 'admin') =>
    ({ type: 'order', author, status, orderId: order.orderId!, createdAt }) as const;

  return Object.entries(order.timeline ?? {}).flatMap(([status, { time }]): DemoMessage[] => {
    switch (status) {
      case 'Pending':
        return [{ ...note(status, order.createdAt, 'user'), id: order.msgId }];
      case 'Confirmed':
        if (order.payment.completed)
          return [{ ...note('PaymentMsg', time, 'user'), paymentMode: order.payment.mode! }];
        return isPayable(order) ? [note(order.payment.mode ? 'PaymentRequest' : status, time)] : [];
      case 'Cancelled':
        return [note(status, time, order.cancelData?.by.endsWith('(User)') ? 'user' : 'admin')];
      case 'Dispatched': {
        const { deliveryAgentId: agentId, deliveryLatLng } = order;
        return [
          { ...note('deliveryStarted', offset(time, -1)), agentId, deliveryLatLng },
          note(status, time),
        ];
      }
      case 'Delivered':
        return [
          note(status, time),
          {
            id: `review-${order.id}`,
            type: 'link',
            author: 'admin',
            message: 'Write your order review',
            btns: [{ task: 'orderReview', txt: 'Rate order' }],
            orderDocId: order.id,
            createdAt: offset(time, 1),
          },
        ];
      default:
        return [note(status as OrderNoteStatus, time)];
    }
  });
}

/**
 * Rewrites the demo users' chats as if they had happened over the past weeks. Messages are added oldest first, so that
 * the usual triggers build each thread's summary. `prepare` is applied to every message before it is stored.
 */
export async function seedChats(tx: Transaction, prepare: (message: object) => object): Promise<void> {
  const hoursAgo = (hours: number) => new Date(tx.now.getTime() - hours * HOUR_MS);
  const { welcomeMsg } = await readSettings(tx, 'settings/store');

  for (const { uid } of Object.values(demoUsers)) {
    const script: Script = [[30 * 24, fromShop(welcomeMsg)], ...(scripts[uid] ?? [])];
    const orders = await tx.list('orders', { where: [['userId', '==', uid]] });
    const messages: DemoMessage[] = [
      ...script.map(([hours, content]) => ({ ...content, createdAt: hoursAgo(hours) })),
      ...orders.flatMap(orderNotes),
    ].toSorted((one, other) => one.createdAt.getTime() - other.createdAt.getTime());

    for (const { id } of await tx.list(messagesPath(uid))) await tx.delete(`${messagesPath(uid)}/${id}`);
    await tx.update(`chats/${uid}`, { totalMsgs: 0, lastMessageAt: new Date(0) });
    for (const [index, { id = `demo-${index}`, ...message }] of messages.entries())
      await tx.set(`${messagesPath(uid)}/${id}`, prepare({ ...message, isRead: false, published: true }));

    for (const order of orders)
      if (uid === demoUsers.shopper.uid && order.status === 'Confirmed') await seedOrderChat(order, tx);

    const lastAuthor = messages.at(-1)!.author;
    const unanswered = messages.slice(messages.findLastIndex(({ author }) => author !== lastAuthor) + 1);
    const unread = unanswered.filter(({ createdAt }) => createdAt > hoursAgo(UNREAD_HOURS)).length;
    await tx.update(`chats/${uid}`, {
      unreadMsgs: lastAuthor === 'user' ? unread : 0,
      unreadAdminMsgs: lastAuthor === 'admin' ? unread : 0,
    });
  }
}

async function seedOrderChat({ id, userId, createdAt }: WithId<Order>, tx: Transaction): Promise<void> {
  const messages: OrderMessage[] = [
    { author: 'user', msg: 'Please ring twice, the bell is quiet.', userId, createdAt: offset(createdAt, 5) },
    { author: 'admin', msg: 'Noted. We have told the driver.', userId, createdAt: offset(createdAt, 20) },
  ];
  for (const message of messages) await tx.set(`${orderMessagesPath(id)}/${message.author}`, message);
}
