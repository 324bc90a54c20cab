import { beforeAll, describe, expect, it } from 'vitest';
import type { Caller } from '#backend/engine/access/caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';

const store = await openTestStore();
const { guest, shopper: asha, otherShopper: ravi, agent, vendor, admin } = callers;

const text = (author: string, message: unknown = 'Hello') => ({ type: 'txt', author, message }) as object;
const outcome = (operation: Promise<unknown>) =>
  operation.then(
    () => 'ok',
    ({ code }: { code: string }) => code,
  );

beforeAll(() =>
  store.transaction(async tx => {
    await tx.set('chats/asha', { name: 'Asha', unreadMsgs: 2, totalMsgs: 0 });
    await tx.set('chats/asha/messages/own', text('user'));
    await tx.set('chats/asha/messages/reply', text('admin'));
    await tx.set('orders/o1', { userId: 'asha' });
    await tx.set('orders/o1/messages/m1', { author: 'user', msg: 'Hello', userId: 'asha' });
  }),
);

it.each<[string, Caller, string, string]>([
  ['a guest', guest, 'denied', 'denied'],
  ['the owner', asha, 'ok', 'denied'],
  ['another shopper', ravi, 'denied', 'denied'],
  ['an agent', agent, 'denied', 'denied'],
  ['a vendor', vendor, 'denied', 'denied'],
  ['an orders manager', managerOf('admin-orders'), 'denied', 'denied'],
  ['a chat manager', managerOf('admin-home'), 'ok', 'ok'],
  ['an admin', admin, 'ok', 'ok'],
])('limits what %s can read', async (_, caller, conversation, inbox) => {
  const as = asCaller(store, caller);
  expect(await outcome(as.read('chats/asha'))).toBe(conversation);
  expect(await outcome(as.list('chats/asha/messages'))).toBe(conversation);
  expect(await outcome(as.list('chats'))).toBe(inbox);
  expect(await outcome(as.list('broadcast'))).toBe(inbox);
});

it.each<[string, Caller, object, string]>([
  ['the owner sends a text', asha, text('user'), 'ok'],
  ['a users manager answers', managerOf('admin-allusers'), text('admin'), 'ok'],
  ['a guest writes', guest, text('user'), 'denied'],
  ['another shopper writes', ravi, text('user'), 'denied'],
  ['an agent writes as the shop', agent, text('admin'), 'denied'],
  ['a vendor writes as the shop', vendor, text('admin'), 'denied'],
  ['the owner writes as the shop', asha, text('admin'), 'denied'],
  ['an admin writes as the owner', admin, text('user'), 'denied'],
  ['an admin writes as an unknown author', admin, text('bot'), 'denied'],
  [
    'the owner forges a payment note',
    asha,
    { type: 'order', author: 'user', status: 'PaymentMsg', orderId: 1 },
    'denied',
  ],
  ['an admin writes a link message', admin, { ...text('admin'), type: 'link', btns: [] }, 'denied'],
  ['the text is empty', asha, text('user', ''), 'denied'],
  ['the text is too long', asha, text('user', 'a'.repeat(4001)), 'denied'],
  ['the text is an object', asha, text('user', { length: 1 }), 'denied'],
  ['there are too many images', asha, { type: 'image', author: 'user', imageCount: 21 }, 'denied'],
])('new message: %s', async (_, caller, message, expected) => {
  const path = `chats/asha/messages/${crypto.randomUUID()}`;
  expect(await outcome(asCaller(store, caller).set(path, message))).toBe(expected);
});

it('limits the messages of a customer, but not of staff', async () => {
  const chatty = { ...asha, uid: 'chatty' };
  await store.transaction(async tx => {
    await tx.set('chats/chatty', { name: 'Ravi', totalMsgs: 0 });
    await tx.set('orders/o2', { userId: 'chatty' });
  });
  const send = async (caller: Caller, author: string, count: number) => {
    const paths = Array.from({ length: count }, () => `chats/chatty/messages/${crypto.randomUUID()}`);
    const outcomes = paths.map(path => outcome(asCaller(store, caller).set(path, text(author))));
    return (await Promise.all(outcomes)).filter(result => result !== 'ok');
  };
  expect(await send(chatty, 'user', 301)).toEqual(['too-many']);
  const aboutOrder = { author: 'user', userId: 'chatty', msg: 'Hi' };
  expect(await outcome(asCaller(store, chatty).set('orders/o2/messages/m', aboutOrder))).toBe('too-many');
  expect(await send(admin, 'admin', 301)).toEqual([]);
});

it('ignores the time, state and image URLs that a client sends', async () => {
  const forged = {
    images: [{ url: 'https://tracker.example' }],
    published: true,
    isRead: true,
    createdAt: new Date(0),
  };
  await asCaller(store, asha).set('chats/asha/messages/photo', {
    type: 'image',
    author: 'user',
    imageCount: 1,
    ...forged,
  });
  const stored = await store.read('chats/asha/messages/photo');
  expect(stored).toMatchObject({ published: false, isRead: false });
  expect(stored).not.toHaveProperty('images');
  expect(stored!.createdAt.getTime()).toBeGreaterThan(0);
});

type Operation = (as: ReturnType<typeof asCaller>) => Promise<unknown>;
const orderMessage =
  (author: string, userId: string, msg = 'Hi'): Operation =>
  as =>
    as.set(`orders/o1/messages/${crypto.randomUUID()}`, { author, userId, msg });
const imageRecord = { url: '', size: 1, uploadedAt: new Date(), userId: 'asha' };

it.each<[string, Caller, Operation, string]>([
  [
    'the owner edits a message',
    asha,
    as => as.update('chats/asha/messages/own', { message: 'Bye' }),
    'denied',
  ],
  ['the owner overwrites a reply', asha, as => as.set('chats/asha/messages/reply', text('user')), 'denied'],
  ['the owner deletes a message', asha, as => as.delete('chats/asha/messages/own'), 'denied'],
  ['the owner changes a counter', asha, as => as.update('chats/asha', { unreadMsgs: 99 }), 'denied'],
  ['the owner mutes the staff', asha, as => as.update('chats/asha', { adminActive: true }), 'denied'],
  [
    'an admin writes to a missing thread',
    admin,
    as => as.set('chats/none/messages/m', text('admin')),
    'denied',
  ],
  ['the owner adds an image record', asha, as => as.set('media/images/chats/a', imageRecord), 'ok'],
  ['another shopper adds an image record', ravi, as => as.set('media/images/chats/b', imageRecord), 'denied'],
  ['the customer writes about an order', asha, orderMessage('user', 'asha'), 'ok'],
  [
    'an orders manager answers about an order',
    managerOf('admin-orders'),
    orderMessage('admin', 'asha'),
    'ok',
  ],
  ['the customer answers as the shop', asha, orderMessage('admin', 'asha'), 'denied'],
  ["a shopper writes about another's order", ravi, orderMessage('user', 'ravi'), 'denied'],
  ["a shopper writes in the customer's name", ravi, orderMessage('user', 'asha'), 'denied'],
  ['an order message is too long', asha, orderMessage('user', 'asha', 'a'.repeat(4001)), 'denied'],
  ['an agent reads order messages', agent, as => as.list('orders/o1/messages'), 'denied'],
])('%s', async (_, caller, operation, expected) => {
  expect(await outcome(operation(asCaller(store, caller)))).toBe(expected);
});

it('shows an order message to its customer, and to no other shopper', async () => {
  expect(await asCaller(store, asha).read('orders/o1/messages/m1')).toBeDefined();
  expect(await asCaller(store, ravi).read('orders/o1/messages/m1')).toBeUndefined();
});

describe('broadcasts', () => {
  const broadcast = { title: 'Sale', message: 'Today only', images: [] };
  const send = (caller: Caller, data: object) => outcome(asCaller(store, caller).set('broadcast/new', data));

  it.each<[string, Caller, object]>([
    ['a guest', guest, broadcast],
    ['a shopper', asha, broadcast],
    ['a users manager', managerOf('admin-allusers'), broadcast],
    ['an admin, without a title', admin, { ...broadcast, title: '' }],
    ['an admin, without text or images', admin, { ...broadcast, message: null }],
    ['an admin, with too many images', admin, { ...broadcast, images: Array(21).fill({ url: '/a' }) }],
  ])('rejects one from %s', async (_, caller, data) => expect(await send(caller, data)).toBe('denied'));

  it.each([
    [undefined, 23.9, 'too-many'],
    [0, 23.9, 'too-many'],
    [0, 24.1, 'ok'],
    [12, 12.1, 'ok'],
  ])('with the limit %s, %s hours after the last one: %s', async (broadcastLimit, hours, expected) => {
    await store.transaction(async tx => {
      await tx.delete('broadcast/new');
      await tx.set('settings/environment', { broadcastLimit });
      await tx.set('broadcast/last', { ...broadcast, createdAt: new Date(Date.now() - hours * 3_600_000) });
    });
    expect(await send(admin, { ...broadcast, createdAt: new Date(2999, 0) })).toBe(expected);
  });
});
