import { TestBed } from '@angular/core/testing';
import { messagesPath } from '#domain/chat/chat-message';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { Files } from '#app/platform/cloud/files';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { ErrorLog } from '#app/platform/log/error-log';
import { MediaService } from '../media/media.service.ts';
import { UnsavedImages } from '../media/unsaved-images.ts';
import { TestApp } from '../testing/test-app.ts';
import { OrderMessages } from './order-messages.ts';
import { PendingMessages } from './pending-messages.ts';

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

it('offers a retry for images whose upload was interrupted by a restart', async () => {
  const uid = await app.signIn('+911000000005');
  const pending = TestBed.inject(PendingMessages);
  const outgoing = () => pending.inThread(messagesPath(uid));
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockImplementation(() => undefined);
  vi.spyOn(TestBed.inject(Files), 'upload').mockRejectedValueOnce(new Error('No network'));
  TestBed.inject(Bus).publish('media:addChatImage', uid, { author: 'user' }, [PIXEL, PIXEL]);
  await vi.waitFor(() => expect(outgoing()).toMatchObject([{ state: 'failed' }]));
  const { id } = outgoing()[0]!;

  pending.clear(); // a restart loses what is in memory
  const [messages] = await app.request('chat:publishMsgs', 'chat:getMsgs', uid, 'user');
  await TestBed.inject(MediaService).restoreInterrupted(uid, messages);
  expect(await pending.retry(id)).toBe(true);

  expect(await app.documents.read(`${messagesPath(uid)}/${id}`)).toMatchObject({
    published: true,
    images: [{}, {}],
  });
  await vi.waitFor(() => expect(outgoing()).toEqual([]));
  expect(await TestBed.inject(UnsavedImages).get(id)).toBeUndefined();
});

it('offers a retry for a text that could not be sent before a restart', async () => {
  const uid = await app.signIn('+911000000005');
  const pending = TestBed.inject(PendingMessages);
  const outgoing = () => pending.inThread(messagesPath(uid));
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockImplementation(() => undefined);
  vi.spyOn(app.documents, 'set').mockRejectedValueOnce(new Error('No network'));
  const text = { type: 'txt', author: 'user', message: 'Is it fresh?' } as const;
  TestBed.inject(Bus).publish('chat:sendMsg', text, uid);
  await vi.waitFor(() => expect(outgoing()).toMatchObject([{ state: 'failed' }]));
  const { id } = outgoing()[0]!;

  pending.clear(); // a restart loses what is in memory
  TestBed.inject(Bus).publish('chat:getMsgs', uid, 'user');
  await vi.waitFor(() => expect(outgoing()).toMatchObject([{ id, msgData: text }]));
  expect(await pending.retry(id)).toBe(true);
  expect(await app.documents.read(`${messagesPath(uid)}/${id}`)).toMatchObject(text);
  await vi.waitFor(async () => expect(await TestBed.inject(LocalStore).get('outgoingTexts')).toEqual({}));
});

it("pages through the inbox without the administrator's own thread, and reloads all pages on the next visit", async () => {
  const uid = await app.signIn('+911000000001');
  const threadCount = Object.keys(await backend.list('chats')).length;
  vi.spyOn(TestBed.inject(ConfigService), 'environment', 'get').mockReturnValue({
    ...TestBed.inject(ConfigService).environment,
    scrollLimit: threadCount - 2,
  });
  const [firstPage] = await app.request('chat:publishLastMsgs', 'chat:getLastMsgs');
  expect(firstPage.length).toBeLessThan(threadCount - 1);

  const end = app.next('chat:msgsForAdminHomeLimitReached');
  const [all] = await app.request('chat:publishLastMsgs', 'chat:loadMoreMessagesForAdminHome');
  await end;
  expect(all).toHaveLength(threadCount - 1);
  expect(all.map(({ id }) => id)).not.toContain(uid);

  const [revisited] = await app.request('chat:publishLastMsgs', 'chat:getLastMsgs');
  expect(revisited).toHaveLength(threadCount - 1);
});

it("replaces the local copy of an order's message with the stored one", async () => {
  const userId = await app.signIn('+911000000005');
  await backend.put('orders/o1', {
    orderId: 1,
    userId,
    userName: 'Asha',
    status: 'Pending',
    products: [],
    payment: {},
  });
  const orderMessages = TestBed.inject(OrderMessages);
  const onUpdate = vi.fn();
  orderMessages.getOrderMessages('o1', onUpdate);
  expect(await orderMessages.addOrderMessages('o1', { author: 'user', msg: 'Ring twice', userId })).toBe(
    true,
  );

  await vi.waitFor(() =>
    expect(onUpdate.mock.lastCall?.[0]).toMatchObject([{ msgData: { message: 'Ring twice' } }]),
  );
  expect(TestBed.inject(PendingMessages).inThread('orders/o1/messages')).toEqual([]);
});

it('reports the broadcast that was sent meanwhile, if another one is refused because of it', async () => {
  await app.signIn('+911000000001');
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockImplementation(() => undefined);
  const send = (outcome: 'Success' | 'Failure', title: string) =>
    app.request(`media:broadcastMessage${outcome}`, 'media:broadcastMessage', [], {
      id: title,
      title,
      message: 'Today only',
    });
  await send('Success', 'Mangos');
  const newest = app.next('media:PermissionToBroadcastSuccess');
  await send('Failure', 'Mangoes');
  expect(await newest).toMatchObject([{ title: 'Mangos' }]);
});
