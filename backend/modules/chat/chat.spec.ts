import { expect, it, vi } from 'vitest';
import { MESSAGE_PAGE_SIZE, type ChatSide } from '#domain/chat/chat-message';
import { oldestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { newUser } from '#domain/user/new-user';
import type { Role } from '#domain/user/role';
import { createTestJpeg } from '#testing/photo';
import type { OutboxMessage } from '#backend/integrations/sandbox/outbox';
import { minutes } from '#backend/lib/rate-limiter';
import { startTestServer } from '#backend/testing/start-test-server';
import type { TestClient } from '#backend/testing/test-client';
import { buildLanguageCatalog } from '../settings/language-catalog.ts';
import { expireChatPresence, savePresence } from './presence.ts';
import { removePaymentPrompts, sendShopMessage } from './send-shop-message.ts';

const server = await startTestServer();
const { store } = server.backend;
const eventually = (check: () => Promise<void>) => vi.waitFor(check);
const jobsDone = () =>
  eventually(async () =>
    expect(await store.database.query(`select name from job where name <> 'expireChatPresence'`)).toEqual([]),
  );

let userCount = 0;

const userRecord = (uid: string, role: Role = 'user') => ({
  ...newUser({ name: 'Asha', email: '', phoneNo: '', loginMode: 'otp' }, new Date()),
  role,
  deviceTokens: [`device-${uid}`],
});

async function createUser(role: Role = 'user') {
  const phoneNo = `+9190000000${10 + userCount++}`;
  const { client, user } = await server.signIn(phoneNo);
  await store.transaction(tx => tx.set(`users/${user.uid}`, userRecord(user.uid, role)));
  return { client, uid: user.uid, phoneNo };
}

const thread = async (uid: string) => (await store.read(`chats/${uid}`))!;
const messages = (uid: string) => store.list(`chats/${uid}/messages`, oldestFirst('createdAt'));
const send = (client: TestClient, uid: string, author: ChatSide, message: string, id = crypto.randomUUID()) =>
  client.request({
    do: 'write',
    writeId: crypto.randomUUID(),
    writes: [{ kind: 'set', path: `chats/${uid}/messages/${id}`, data: { type: 'txt', author, message } }],
  });
const open = (client: TestClient, userId: string, side: ChatSide) =>
  client.request({ do: 'call', name: 'chat-setPresence', argument: { userId, side } });

async function pushesTo(uid: string): Promise<OutboxMessage[]> {
  await jobsDone();
  const response = await fetch(`${server.baseUrl}/outbox`, { headers: { Accept: 'application/json' } });
  return ((await response.json()) as OutboxMessage[]).filter(({ to }) => to === `device-${uid}`);
}

it('counts a resent message once and pushes it to the staff who can answer', async () => {
  const [asha, admin, manager, otherManager] = [
    await createUser(),
    await createUser('admin'),
    await createUser('manager'),
    await createUser('manager'),
  ];
  await store.transaction(async tx => {
    await tx.set(`features/managers/managersList/${manager.uid}`, {
      active: true,
      permissions: ['admin-home'],
    });
    await tx.set(`features/managers/managersList/${otherManager.uid}`, {
      active: true,
      permissions: ['all-brands'],
    });
  });
  const id = crypto.randomUUID();
  await send(asha.client, asha.uid, 'user', 'Any mangoes?', id);
  await send(asha.client, asha.uid, 'user', 'Any mangoes?', id);

  expect(await thread(asha.uid)).toMatchObject({
    lastMessage: 'Any mangoes?',
    totalMsgs: 1,
    unreadMsgs: 1,
    unreadAdminMsgs: 0,
  });
  const push = { title: 'Asha', text: 'Any mangoes?', link: { type: 'userMsg', ids: [asha.uid] } };
  expect(await pushesTo(admin.uid)).toMatchObject([push]);
  expect(await pushesTo(manager.uid)).toMatchObject([push]);
  expect(await pushesTo(otherManager.uid)).toEqual([]);

  await open(admin.client, asha.uid, 'admin');
  expect(await thread(asha.uid)).toMatchObject({ unreadMsgs: 0 });
  expect(await messages(asha.uid)).toMatchObject([{ isRead: true }]);
});

it('treats a side as present until its last connection closes or signs out', async () => {
  const [asha, admin] = [await createUser(), await createUser('admin')];
  const { client: tablet } = await server.signIn(asha.phoneNo);
  await open(asha.client, asha.uid, 'user');
  await open(tablet, asha.uid, 'user');
  tablet.socket.terminate();
  await eventually(async () =>
    expect(await store.list('chatViewers', { where: [['userId', '==', asha.uid]] })).toHaveLength(1),
  );
  await send(admin.client, asha.uid, 'admin', 'Seen');
  await asha.client.request({ do: 'signOut' });
  await eventually(async () => expect(await thread(asha.uid)).toMatchObject({ userActive: false }));
  await send(admin.client, asha.uid, 'admin', 'Missed');

  expect(await messages(asha.uid)).toMatchObject([{ isRead: true }, { isRead: false }]);
  expect(await thread(asha.uid)).toMatchObject({ unreadAdminMsgs: 1 });
  expect(await pushesTo(asha.uid)).toMatchObject([{ text: 'Missed', link: { type: 'adminMsg' } }]);
});

it('expires a presence that a crashed server left behind, but not a renewed or reopened one', async () => {
  const { uid } = await createUser();
  const open = () => store.transaction(tx => savePresence('crashed', { userId: uid, side: 'user' }, tx));
  const readViewer = async () => (await store.read('chatViewers/crashed'))!;
  const countJobs = async () =>
    (await store.database.query("select id from job where argument::text like '%crashed%'")).length;

  await open();
  const firstOpening = { viewerId: 'crashed', ...(await readViewer()) };
  await store.transaction(tx => savePresence('crashed', null, tx));
  await open();
  const opening = { viewerId: 'crashed', ...(await readViewer()) };
  const expire = async (argument: typeof opening) =>
    store.transaction((await expireChatPresence.work(argument, server.backend))!);

  const jobCount = await countJobs();
  await expire(firstOpening);
  expect(await countJobs()).toBe(jobCount);
  await expire(opening);
  expect(await countJobs()).toBe(jobCount + 1);
  expect(await thread(uid)).toMatchObject({ userActive: true });
  await store.transaction(tx => tx.update('chatViewers/crashed', { expiresAt: new Date(0) }));
  await expire(firstOpening);
  expect(await thread(uid)).toMatchObject({ userActive: true });
  await expire(opening);
  expect(await thread(uid)).toMatchObject({ userActive: false });
});

it("rejects a presence in someone else's chat or on the shop's side", async () => {
  const [asha, ravi] = [await createUser(), await createUser()];
  await expect(open(ravi.client, asha.uid, 'user')).rejects.toMatchObject({ code: 'denied' });
  await expect(open(asha.client, asha.uid, 'admin')).rejects.toMatchObject({ code: 'denied' });
  await expect(open(asha.client, '../x', 'user')).rejects.toMatchObject({ code: 'invalid' });
  await expect(open(await server.connect(), asha.uid, 'user')).rejects.toMatchObject({ code: 'signed-out' });
});

it('publishes an image message with its last upload, in the order of the selection', async () => {
  const [asha, ravi] = [await createUser(), await createUser()];
  const path = `chats/${asha.uid}/messages/photos`;
  const body = await createTestJpeg(40, 40);
  const upload = async (client: TestClient, position: number) => {
    const headers = { Authorization: `Bearer ${await client.request<string>({ do: 'identityToken' })}` };
    return fetch(`${server.baseUrl}/files/${path}/images/photos-${position}.png`, {
      method: 'POST',
      headers,
      body,
    });
  };
  const urlOf = async (response: Response) => ((await response.json()) as { url: string }).url;
  await asha.client.write(path, { type: 'image', author: 'user', imageCount: 2 });

  expect((await upload(ravi.client, 0)).status).toBe(403);
  expect((await upload(asha.client, 2)).status).toBe(403);
  await upload(asha.client, 1);
  const second = await urlOf(await upload(asha.client, 1));
  expect(await store.read(path)).toMatchObject({ published: false });
  expect(await thread(asha.uid)).toMatchObject({ totalMsgs: 0, unreadMsgs: 0 });

  const first = await urlOf(await upload(asha.client, 0));
  const { published, images } = (await store.read(path))!;
  expect({ published, images }).toMatchObject({ published: true, images: [{ url: first }, { url: second }] });
  const lastMessage = 'Uploaded an image, click here to see details.';
  expect(await thread(asha.uid)).toMatchObject({ lastMessage, totalMsgs: 1, unreadMsgs: 1 });
  expect((await upload(asha.client, 0)).status).toBe(403);
});

it('keeps the order of notes written together, and removes only the payment prompts of a paid order', async () => {
  const { uid } = await createUser();
  await store.transaction(async tx => {
    for (const [status, orderId] of [
      ['Confirmed', 1],
      ['PaymentRequest', 1],
      ['Confirmed', 2],
      ['deliveryStarted', 1],
      ['Dispatched', 1],
    ] as const)
      await sendShopMessage(uid, { type: 'order', status, orderId }, tx);
    await removePaymentPrompts(uid, 1, tx);
  });
  expect(await messages(uid)).toMatchObject([
    { status: 'Confirmed', orderId: 2 },
    { status: 'deliveryStarted' },
    { status: 'Dispatched' },
  ]);
  expect(await thread(uid)).toMatchObject({ lastMessage: 'Your order is Dispatched', unreadAdminMsgs: 3 });
});

it('does not count a note as unread that the customer has seen below many newer messages', async () => {
  const { client, uid } = await createUser();
  const news = { type: 'txt', message: 'News' } as const;
  await store.transaction(async tx => {
    await sendShopMessage(uid, { type: 'order', status: 'PaymentRequest', orderId: 1 }, tx);
    for (let count = 0; count < MESSAGE_PAGE_SIZE; count++) await sendShopMessage(uid, news, tx);
  });
  await open(client, uid, 'user');
  await client.request({ do: 'call', name: 'chat-setPresence', argument: null });
  await store.transaction(async tx => {
    await sendShopMessage(uid, news, tx);
    await removePaymentPrompts(uid, 1, tx);
  });
  expect(await thread(uid)).toMatchObject({ unreadAdminMsgs: 1 });
});

it("notifies a customer in the language of their app, and staff read the shop's", async () => {
  const { uid } = await createUser();
  await store.transaction(async tx => {
    for (const [path, language] of Object.entries(buildLanguageCatalog(tx.now, ['en', 'de'])))
      await tx.set(path as `languages/${string}`, language);
    await tx.update(`users/${uid}`, { language: 'de' });
    await sendShopMessage(uid, { type: 'order', status: 'Dispatched', orderId: 1 }, tx);
  });
  expect(await thread(uid)).toMatchObject({ lastMessage: 'Your order is Dispatched' });
  expect(await pushesTo(uid)).toMatchObject([{ text: 'Deine Bestellung: Versendet' }]);
});

it('pushes a message about an order to the other side, with a link to the order', async () => {
  const [asha, admin] = [await createUser(), await createUser('admin')];
  await store.transaction(async tx => {
    const order = { orderId: 9, userId: asha.uid, userName: 'Asha', status: 'Confirmed' };
    await tx.set('orders/o9', { ...order, products: [], payment: {} } as object);
  });
  for (const [author, msg] of [
    ['user', 'Please ring twice'],
    ['admin', 'We will'],
  ])
    await store.transaction(tx =>
      tx.set(`orders/o9/messages/${author}`, { author, msg, userId: asha.uid } as object),
    );

  const aboutOrder = async (uid: string) =>
    (await pushesTo(uid)).filter(({ title }) => title?.endsWith('(ORD9)'));
  expect(await aboutOrder(admin.uid)).toMatchObject([
    { title: 'Asha (ORD9)', text: 'Please ring twice', link: { type: 'userOrderMsg', ids: ['9'] } },
  ]);
  expect(await aboutOrder(asha.uid)).toMatchObject([
    { text: 'We will', link: { type: 'adminOrderMsg', ids: ['9'] } },
  ]);
});

it('leads both sides from the chat to unread messages about an order, until they have read them', async () => {
  const [asha, ravi, admin] = [await createUser(), await createUser(), await createUser('admin')];
  await store.transaction(tx =>
    tx.set('orders/o10', { orderId: 10, userId: asha.uid, products: [], payment: {} } as object),
  );
  const write = (author: ChatSide) =>
    store.transaction(tx =>
      tx.add('orders/o10/messages', { author, msg: 'Hello', userId: asha.uid, createdAt: tx.now }),
    );
  const read = (client: TestClient, side: ChatSide) =>
    client.request({
      do: 'call',
      name: 'chat-markOrderMessagesRead',
      argument: { orderDocId: 'o10', side },
    });
  const summarize = async () => ({
    order: (await store.read('orders/o10'))!.unreadMessages,
    inbox: (await thread(asha.uid)).unreadMsgs,
    customer: (await thread(asha.uid)).unreadAdminMsgs,
    notes: (await messages(asha.uid)).map(({ author }) => author),
  });

  for (const author of ['user', 'user', 'admin'] as const) await write(author);
  const unread = { order: { admin: 2, user: 1 }, inbox: 1, customer: 1, notes: ['user', 'admin'] };
  expect(await summarize()).toEqual(unread);
  expect(await messages(asha.uid)).toMatchObject(Array(2).fill({ status: 'newMessage', orderId: 10 }));

  await expect(read(ravi.client, 'user')).rejects.toMatchObject({ code: 'not-found' });
  await expect(read(asha.client, 'admin')).rejects.toMatchObject({ code: 'not-found' });
  expect(await summarize()).toEqual(unread);
  await read(admin.client, 'admin');
  expect(await summarize()).toEqual({
    order: { admin: 0, user: 1 },
    inbox: 0,
    customer: 1,
    notes: ['admin'],
  });

  // The next message is announced again after the customer has seen the note, but not the order.
  const showChat = (argument: object | null) =>
    asha.client.request({ do: 'call', name: 'chat-setPresence', argument });
  await showChat({ userId: asha.uid, side: 'user' });
  await showChat(null);
  expect(await summarize()).toMatchObject({ order: { user: 1 }, customer: 0 });
  await write('admin');
  expect(await summarize()).toMatchObject({ order: { user: 2 }, customer: 1, notes: ['admin'] });
  expect(await thread(asha.uid)).toMatchObject({ lastMessage: 'New messages' });
  await read(asha.client, 'user');
  expect(await summarize()).toEqual({ order: { admin: 0, user: 0 }, inbox: 0, customer: 0, notes: [] });
  expect(await thread(asha.uid)).toMatchObject({ lastMessage: '' });
});

it('drops a notification that could not be delivered for an hour', async () => {
  const { uid } = await createUser();
  for (const age of [55, 65]) {
    const requestedAt = new Date(Date.now() - minutes(age));
    const notification = { title: `${age} minutes old`, body: '' };
    await store.transaction(tx => tx.enqueue('pushToUsers', { uids: [uid], requestedAt, notification }));
  }
  expect(await pushesTo(uid)).toMatchObject([{ title: '55 minutes old' }]);
});

it('asks for a review once when an order is delivered', async () => {
  const { uid } = await createUser();
  await store.transaction(tx =>
    tx.set('orders/o1', {
      orderId: 7,
      userId: uid,
      status: 'Dispatched',
      products: [{ quantity: 1 }],
      payment: {},
    } as object),
  );
  for (const status of ['Delivered', 'Dispatched', 'Delivered'] as const) {
    await store.transaction(tx => tx.update('orders/o1', { status }));
    await jobsDone();
  }
  expect((await messages(uid)).filter(({ type }) => type === 'link')).toMatchObject([
    { orderDocId: 'o1', orderId: 7 },
  ]);
});

it('delivers a broadcast across batches to active users, without reordering the inbox', async () => {
  const admin = await createUser('admin');
  const uids = Array.from({ length: 60 }, (_, index) => `reader-${index}`);
  await store.transaction(async tx => {
    for (const uid of uids) await tx.set(`users/${uid}`, userRecord(uid));
    await tx.set('users/inactive', { ...userRecord('inactive'), active: false });
    // As everywhere else, only `false` means blocked.
    await tx.update('users/reader-1', { active: fieldOp.delete });
  });
  const { lastMessageAt } = await thread('reader-0');
  await admin.client.write('broadcast/sale', { title: 'Sale', message: 'Today only', images: [] });
  await jobsDone();

  for (const uid of uids) {
    expect(await messages(uid)).toMatchObject([{ id: 'sale', type: 'broadcast', message: 'Today only' }]);
    expect(await thread(uid)).toMatchObject({ unreadAdminMsgs: 1, lastMessageAt });
  }
  expect(await pushesTo('reader-59')).toMatchObject([{ title: 'Sale', text: 'Today only' }]);
  expect(await messages('inactive')).toEqual([]);
});
