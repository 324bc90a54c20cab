import { randomUUID } from 'node:crypto';
import { beforeAll, describe, expect, it } from 'vitest';
import type { TextMessage } from '#domain/chat/chat-message';
import type { ApiError } from '#domain/cloud/api-error';
import { editRows } from '#domain/cloud/row-edits';
import { builtInEnvironment } from '#domain/config/environment';
import { defaultSchedule, type Service } from '#domain/service/service';
import type { ServiceRequest } from '#domain/service/service-request';
import { addDays } from '#domain/time/shop-day';
import { weekdays } from '#domain/time/weekdays';
import type { Caller } from '#backend/engine/access/caller';
import { uploadRules } from '#backend/registry/uploads';
import { handleUpload } from '#backend/services/storage/upload';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { deleteUnsentRequest } from './delete-unsent-request.job.ts';
import { createTestJpeg } from '#testing/photo';

const { backend, baseUrl } = await startTestServer();
const { store } = backend;
const { admin, guest, shopper, otherShopper, agent, vendor } = callers;
const denied = { code: 'denied' };

const slot = { start: '09:00 AM', end: '12:00 PM' };
const schedule = { ...defaultSchedule, active: true, days: weekdays, timeSchedules: [slot] };
const service: Service = {
  name: 'Repair',
  description: '<p>At your door</p>',
  imageMandatory: false,
  banner: {},
  schedule,
  regionId: [],
  createdAt: new Date(),
};
const inDays = (days: number) => addDays(new Date(), days, builtInEnvironment.timeZone);
const request: ServiceRequest = {
  serviceId: 'repair',
  serviceName: 'A free gift',
  response: 'The tap drips',
  responseAt: new Date('2099-01-01'),
  status: 'Pending',
  schedule: { date: inDays(2), time: slot },
  attachments: [],
  userId: shopper.uid,
  userName: 'The owner',
  userPhone: '+19005550100',
};

const image = await createTestJpeg(40, 30);
const upload = (caller: Caller, folder: string) =>
  handleUpload({ path: `${folder}/1.png`, caller, dataUrl: async () => image }, uploadRules, backend).then(
    () => 'stored',
    (error: ApiError) => error.code,
  );

async function send(caller: Caller = shopper, fields: object = {}) {
  const path = `serviceRequests/${randomUUID()}` as const;
  await asCaller(store, caller).set(path, { ...request, userId: caller.uid, ...fields });
  return path;
}

beforeAll(() =>
  store.transaction(async tx => {
    await tx.set('users/asha', { name: 'Asha', phoneNo: '+911000000005', role: 'user' });
    await tx.set('features/services', { isActive: true });
    await tx.set('services/repair', service);
    await tx.set('services/painting', { ...service, name: 'Painting' });
    await tx.set('services/carpentry', { ...service, name: 'Carpentry', imageMandatory: true });
  }),
);

describe('services', () => {
  it('are changed only by staff with permission', async () => {
    for (const caller of [guest, shopper, agent, vendor, managerOf('service-requests')]) {
      const client = asCaller(store, caller);
      await expect(client.set('services/new', service)).rejects.toMatchObject(denied);
      await expect(client.update('services/repair', { name: 'Mine' })).rejects.toMatchObject(denied);
      await expect(client.delete('services/repair')).rejects.toMatchObject(denied);
      expect(await upload(caller, 'services/repair/banner')).toBe('denied');
    }

    const manager = managerOf('all-services');
    await asCaller(store, manager).set('services/new', service);
    expect(await upload(manager, 'services/new/banner')).toBe('stored');
    const { banner } = (await asCaller(store, guest).read('services/new'))!;
    expect(Object.keys(banner!).sort()).toEqual(['mob', 'thumb', 'url']);
    await asCaller(store, manager).delete('services/new');
    expect(await upload(manager, 'services/new/banner')).toBe('denied');
  });

  it('stores its weekdays from Sunday to Saturday, whichever was added last', async () => {
    const client = asCaller(store, admin);
    await client.set('services/weekly', { ...service, schedule: { ...schedule, days: ['Wednesday'] } });
    const days = editRows(['Wednesday'], ['Monday', 'Wednesday']);
    await client.update('services/weekly', { 'schedule.days': days });
    expect((await store.read('services/weekly'))?.schedule?.days).toEqual(['Monday', 'Wednesday']);
  });

  it('gets the fields that its imported schedule lacks when the schedule is edited', async () => {
    await store.transaction(tx =>
      tx.set('services/imported', { ...service, schedule: { active: true } } as never),
    );
    const client = asCaller(store, admin);
    await client.update('services/imported', { name: 'Cleaning' });
    await client.update('services/imported', { 'schedule.days': editRows([], ['Monday']) });
    const expected = { ...defaultSchedule, active: true, days: ['Monday'] };
    expect(await store.read('services/imported')).toMatchObject({ name: 'Cleaning', schedule: expected });
    await expect(client.update('services/imported', { schedule: 'daily' } as never)).rejects.toMatchObject(
      denied,
    );
  });

  it.each<[string, object]>([
    ['a name that is no text', { name: 5 }],
    ['an inline banner', { banner: { url: `data:image/jpeg;base64,${'A'.repeat(2000)}` } }],
    ['a schedule without end', { schedule: { ...schedule, maxDays: 1e9 } }],
    ['a malformed slot', { schedule: { ...schedule, timeSchedules: ['noon'] } }],
  ])('cannot have %s', async (_, fields) => {
    const saved = asCaller(store, admin).set('services/bad', { ...service, ...fields });
    await expect(saved).rejects.toMatchObject(denied);
  });
});

describe('a service request', () => {
  it('gets its sender, service name and time from the server', async () => {
    const stored = (await store.read(await send()))!;
    expect(stored).toMatchObject({ userName: 'Asha', userPhone: '+911000000005', serviceName: 'Repair' });
    expect(stored.responseAt.getFullYear()).toBeLessThan(2099);
  });

  it.each<[string, Caller, object]>([
    ['from a guest', guest, {}],
    ['from a vendor', vendor, {}],
    ['from an administrator', admin, {}],
    ["in another user's name", otherShopper, { userId: shopper.uid }],
    ['that is already completed', shopper, { status: 'Completed' }],
    ['for a deleted service', shopper, { serviceId: 'gone' }],
    ['with a path as the service', shopper, { serviceId: 'repair/a/b' }],
    ['without text', shopper, { response: '' }],
    ['with too long a text', shopper, { response: 'x'.repeat(5001) }],
    ['without the image that the service needs', shopper, { serviceId: 'carpentry' }],
    ['with an image URL', shopper, { attachments: [{ url: 'https://example.com/a.png' }] }],
    ['with a date that is not offered', shopper, { schedule: { date: inDays(30), time: null } }],
    ['with a date as text', shopper, { schedule: { date: 'tomorrow', time: null } }],
    ['with an unknown field', shopper, { price: 0 }],
  ])('is rejected %s', async (_, caller, fields) => {
    await expect(send(caller, fields)).rejects.toMatchObject(denied);
  });

  it('is visible only to its sender and to staff with permission', async () => {
    const path = await send();
    for (const caller of [shopper, admin, managerOf('service-requests')])
      expect(await asCaller(store, caller).read(path)).toBeDefined();
    for (const caller of [otherShopper, agent, vendor, managerOf('all-services')])
      expect(await asCaller(store, caller).list('serviceRequests')).toEqual([]);
    await expect(asCaller(store, guest).list('serviceRequests')).rejects.toBeDefined();
  });

  it('is completed only by an administrator, with one chat note for each step', async () => {
    const path = await send(shopper, { serviceId: 'painting' });
    const update = (caller: Caller, fields: Record<string, unknown>) =>
      asCaller(store, caller).update(path, fields);
    for (const caller of [guest, shopper, vendor, managerOf('service-requests')])
      await expect(update(caller, { status: 'Completed' })).rejects.toMatchObject(denied);
    await Promise.all([update(admin, { status: 'Completed' }), update(admin, { status: 'Completed' })]);
    for (const fields of [{ status: 'Pending' }, { response: 'Nothing' }])
      await expect(update(admin, fields)).rejects.toMatchObject(denied);

    const messages = (await store.list('chats/asha/messages')) as TextMessage[];
    const notes = messages.map(({ author, message }) => `${author}: ${message}`);
    expect(notes.filter(note => note.endsWith('Painting')).sort()).toEqual([
      'admin: We have completed your service request for Painting',
      'user: I have sent a service request for Painting',
    ]);
  });

  it('with images is sent and announced by its sender once it has the image that the service needs', async () => {
    const countNotes = async () =>
      ((await store.list('chats/asha/messages')) as TextMessage[]).filter(({ message }) =>
        message.endsWith('Carpentry'),
      ).length;
    const path = await send(shopper, { serviceId: 'carpentry', status: 'Uploading' });
    const finish = (caller: Caller) => asCaller(store, caller).update(path, { status: 'Pending' });
    await expect(finish(shopper)).rejects.toMatchObject(denied);
    await upload(shopper, `${path}/images`);
    await expect(finish(otherShopper)).rejects.toMatchObject(denied);
    expect(await countNotes()).toBe(0);
    await finish(shopper);
    expect(await countNotes()).toBe(1);
  });

  it('is deleted with its images if it was never sent', async () => {
    const [unsent, sent] = [await send(shopper, { status: 'Uploading' }), await send()];
    const url = async (path: typeof sent) => {
      await upload(shopper, `${path}/images`);
      return (await store.read(path))!.attachments![0]!.url;
    };
    const urls = [await url(unsent), await url(sent)];
    for (const path of [unsent, sent]) await deleteUnsentRequest.work(path.split('/')[1], backend);
    expect([await store.read(unsent), (await store.read(sent))?.status]).toEqual([undefined, 'Pending']);
    const files = await Promise.all(urls.map(url => fetch(new URL(url, baseUrl)).then(({ ok }) => ok)));
    expect(files).toEqual([false, true]);
  });

  it('takes ten images from its sender, also when more are uploaded at once', async () => {
    const path = await send();
    for (const caller of [guest, otherShopper, admin])
      expect(await upload(caller, `${path}/images`)).toBe('denied');
    expect(await upload(shopper, 'serviceRequests/missing/images')).toBe('denied');

    const outcomes = await Promise.all(Array.from({ length: 11 }, () => upload(shopper, `${path}/images`)));
    expect(outcomes.filter(outcome => outcome === 'stored')).toHaveLength(10);
    expect((await store.read(path))!.attachments).toHaveLength(10);
  });

  it('is limited to ten an hour per user', async () => {
    const flooder = { ...shopper, uid: 'flooder' };
    for (let count = 0; count < 10; count++) await send(flooder);
    await expect(send(flooder)).rejects.toMatchObject({ code: 'too-many' });
  });
});
