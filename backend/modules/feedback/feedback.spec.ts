import { randomUUID } from 'node:crypto';
import { beforeAll, describe, expect, it, vi } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { Feedback } from '#domain/feedback/feedback';
import { defaultUserName } from '#domain/user/user';
import type { Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { uploadRules } from '#backend/registry/uploads';
import { handleUpload } from '#backend/services/storage/upload';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { createTestJpeg } from '#testing/photo';

const { backend } = await startTestServer();
const { store } = backend;
const { admin, guest, shopper, otherShopper, agent, vendor } = callers;

const feedback: Feedback = {
  userId: shopper.uid,
  userName: 'The owner',
  userPhone: '',
  description: 'Good mangoes',
  images: [],
  createdAt: new Date('2099-01-01'),
};

beforeAll(() =>
  store.transaction(async tx => {
    await tx.set('users/asha', { name: 'Asha', phoneNo: '+911000000005' });
    await tx.set('users/boss', { name: 'Boss', role: 'admin', active: true, deviceTokens: ['phone'] });
  }),
);

it.each(['feedbacks', 'contactUs'])('lets only staff with permission read %s', async collection => {
  for (const caller of [guest, shopper, agent, vendor, managerOf('admin-allusers')])
    await expect(asCaller(store, caller).list(collection)).rejects.toBeDefined();
  for (const caller of [admin, managerOf('all-feedbacks')])
    await expect(asCaller(store, caller).list(collection)).resolves.toBeInstanceOf(Array);
});

describe('feedback', () => {
  it('takes the sender and the time from the server, and cannot be changed afterwards', async () => {
    await asCaller(store, shopper).set('feedbacks/first', feedback);
    const stored = (await store.read('feedbacks/first'))!;
    expect(stored).toMatchObject({ userName: 'Asha', userPhone: '+911000000005' });
    expect(stored.createdAt.getFullYear()).toBeLessThan(2099);
    await expect(
      asCaller(store, shopper).update('feedbacks/first', { description: 'Changed' }),
    ).rejects.toMatchObject({ code: 'denied' });
    await asCaller(store, shopper).set('feedbacks/first', { ...feedback, createdAt: new Date() });
    expect(await store.read('feedbacks/first')).toEqual(stored);
  });

  it('identifies a sender without a name by the phone number', async () => {
    await store.transaction(tx => tx.set('users/ravi', { name: defaultUserName, phoneNo: '+911000000006' }));
    await asCaller(store, otherShopper).set('feedbacks/unnamed', { ...feedback, userId: otherShopper.uid });
    expect(await store.read('feedbacks/unnamed')).toMatchObject({ userName: '', userPhone: '+911000000006' });
  });

  it.each<[string, Caller, object]>([
    ['from a guest', guest, { userId: '' }],
    ["in another user's name", otherShopper, {}],
    ['without text', shopper, { description: '' }],
    ['with too long a text', shopper, { description: 'x'.repeat(5001) }],
    ['with an image URL', shopper, { images: ['https://example.com/a.png'] }],
    ['with an unknown field', shopper, { rating: 5 }],
  ])('is rejected %s', async (_, caller, fields) => {
    await expect(
      asCaller(store, caller).set('feedbacks/bad', { ...feedback, ...fields }),
    ).rejects.toBeDefined();
    expect(await store.read('feedbacks/bad')).toBeUndefined();
  });

  it('is limited to ten an hour per user', async () => {
    const send = () =>
      asCaller(store, agent).set(`feedbacks/${randomUUID()}`, { ...feedback, userId: agent.uid });
    for (let count = 0; count < 10; count++) await send();
    await expect(send()).rejects.toMatchObject({ code: 'too-many' });
  });

  it('takes five images from its author, also when more are uploaded at once', async () => {
    await asCaller(store, shopper).set('feedbacks/photos', feedback);
    const image = await createTestJpeg(40, 30);
    const upload = (caller: Caller, id = 'photos', name = '0.png') =>
      handleUpload(
        { path: `feedbacks/${id}/images/${name}`, caller, dataUrl: async () => image },
        uploadRules,
        backend,
      ).then(
        () => 'stored',
        (error: ApiError) => error.code,
      );
    const others = [upload(guest), upload(otherShopper), upload(admin), upload(shopper, 'missing')];
    expect(await Promise.all(others)).toEqual(Array(4).fill('denied'));

    const names = Array.from({ length: 6 }, (_, index) => `${index}.png`);
    const outcomes = await Promise.all(names.map(name => upload(shopper, 'photos', name)));
    expect(outcomes.filter(outcome => outcome === 'stored')).toHaveLength(5);

    // After a lost response, the client uploads an image again.
    const repeated = names[outcomes.indexOf('stored')];
    expect(await upload(shopper, 'photos', repeated)).toBe('stored');
    expect((await store.read('feedbacks/photos'))!.images).toHaveLength(5);
  });
});

describe('contact requests', () => {
  const form = { name: 'Asha', phoneNo: '+919876543210', email: 'a@example.com', reason: 'Do you ship?' };
  const send = (fields: object, clientIp = '198.51.100.1', caller: Caller = guest) =>
    callFunction(
      'contact-sendRequest',
      { id: randomUUID(), ...form, ...fields },
      { caller, clientIp, connectionSignal: new AbortController().signal, backend },
    );

  it("stores a guest's request once and notifies the administrator", async () => {
    const sendToUser = vi.spyOn(backend.push, 'sendToUser');
    await send({ id: 'once' });
    await send({ id: 'once', reason: 'Overwritten text' });
    expect(await store.read('contactUs/once')).toMatchObject(form);
    const notification = {
      title: 'Contact us: Asha',
      body: form.reason,
      link: { type: 'feedbackMsg' },
    };
    await vi.waitFor(() => expect(sendToUser).toHaveBeenCalledWith('boss', notification));
  });

  it.each([
    { name: 'Ash' },
    { phoneNo: '123456789' },
    { email: 'a@example' },
    { reason: 'Too short' },
    { reason: 'x'.repeat(5001) },
    { id: '../users/asha' },
  ])('rejects invalid input (%#)', async fields => {
    await expect(send(fields)).rejects.toMatchObject({ code: 'invalid' });
  });

  it('counts each request once, for the user or else for the network of a guest', async () => {
    const flooded = '203.0.113.1';
    for (let count = 0; count < 11; count++) await send({ id: 'repeated' }, flooded);
    for (let count = 0; count < 9; count++) await send({}, flooded);
    await expect(send({}, flooded)).rejects.toMatchObject({ code: 'too-many' });
    await send({}, flooded, shopper);
    await send({}, '203.0.113.2');

    const sendFrom = (subnet: number) => send({}, `2001:db8:1:${subnet.toString(16)}`);
    for (let subnet = 0; subnet < 20; subnet++) await sendFrom(subnet);
    await expect(sendFrom(20)).rejects.toMatchObject({ code: 'too-many' });
  });
});
