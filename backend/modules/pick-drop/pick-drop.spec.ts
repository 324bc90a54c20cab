import { randomUUID } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import { PICK_DROP_ORDERS, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import type { AnyPath } from '#domain/cloud/document-types';
import type { Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';

const { backend } = await startTestServer();
const { store } = backend;
const { admin, agent, guest, otherShopper, shopper, vendor } = callers;

const pickup = { address: 'Rose Street', lat: 10, lng: 76, date: 'Sat, Dec 19, 2099', time: '07:30 PM' };
const drop = { address: 'Mill Road', lat: 10.02, lng: 76 };
const island = { ...drop, lat: -40 };
// 2.932 km at 8 per km is 23.46. With the base cost of 50 and 18 % tax, that makes:
const PRICE = 86.68;
vi.spyOn(backend.maps, 'distances').mockImplementation(async (from, [to]) => {
  if (to!.lat === from.lat) return [0];
  return [to!.lat > 0 ? 2932 : undefined];
});

const call = (name: string, argument: object, caller: Caller = shopper) =>
  callFunction(name, argument, {
    ...{ caller, backend, clientIp: '' },
    connectionSignal: new AbortController().signal,
  }).catch((error: ApiError) => error.code);
const job = { pickup, drop, packageDetails: 'Keys', weightType: 'less_than', weight: 0, cost: PRICE };
const book = (changes: object = {}, caller?: Caller) =>
  call('pickDrop-createOrder', { ...job, requestId: randomUUID(), ...changes }, caller);
const merge = (path: string, fields: object) => store.transaction(tx => tx.merge(path as AnyPath, fields));
const listJobs = () => store.list(PICK_DROP_ORDERS, { orderBy: ['orderId', 'ascending'] });
const readBalance = async () => (await store.read('users/asha'))!.wallet!.balance;

beforeEach(() =>
  store.transaction(async tx => {
    for (const { id } of await tx.list(PICK_DROP_ORDERS)) await tx.delete(`${PICK_DROP_ORDERS}/${id}`);
    await tx.set('settings/environment', { pickDrop: true });
    const deliveryByWeight = { baseCost: 50, baseWeight: 5, cost: 10 };
    await tx.set('features/pickDrop', { active: true, deliveryByWeight, costPerKm: 8, gst: 18 });
    await tx.set('users/asha', {
      name: 'Asha',
      wallet: { balance: 400, cashback: 500, lastTransactions: {} },
    });
    await tx.set('users/dev', { role: 'deliveryAgent' });
    await tx.set('users/eva', { role: 'deliveryAgent' });
    await tx.set('users/away', { role: 'deliveryAgent', active: false });
  }),
);

describe('booking', () => {
  it('quotes the distance at the stored rate', async () => {
    const argument = { obj: job, settings: { costPerKm: 0.01 } };
    expect(await call('pickDrop-getPickDropCost', argument)).toBe(23.46);
  });

  it('creates and debits a job once per request', async () => {
    const request = {
      requestId: 'same',
      weightType: 'more_than',
      weight: 8,
      cost: 122.08,
      status: 'delivered',
    };
    expect(await Promise.all([book(request), book(request)])).toEqual(['created', 'created']);
    expect(await listJobs()).toMatchObject([
      { pickup, drop, weight: 8, status: 'pending', user: { id: 'asha' }, delivery: { cost: 122.08 } },
    ]);
    expect(await readBalance()).toBe(277.92);
  });

  it.each([
    [PRICE, ['created', 'insufficient-balance'], 0, 1],
    [86.67, ['insufficient-balance', 'insufficient-balance'], 86.67, 0],
  ])(
    'pays only what a balance of %d covers, and never with cashback',
    async (balance, results, left, jobs) => {
      await merge('users/asha', { wallet: { balance } });
      expect((await Promise.all([book(), book()])).toSorted()).toEqual(results);
      expect(await readBalance()).toBe(left);
      expect(await listJobs()).toHaveLength(jobs);
    },
  );

  it.each<[string, object, string, object?]>([
    ['a price that is too low', { cost: 59 }, 'price-changed'],
    ['a price from before a new rate', {}, 'price-changed', { costPerKm: 9 }],
    ['a discount for a small weight', { weightType: 'more_than', weight: 1, cost: 39.48 }, 'price-changed'],
    ['the price of a light parcel for a heavy one', { weight: 900 }, 'price-changed'],
    ['one position for both addresses', { drop: { ...pickup, address: 'Bengaluru' } }, 'not-found'],
    ['a negative weight', { weightType: 'more_than', weight: -50 }, 'invalid'],
    ['a negative price', { cost: -5 }, 'invalid'],
    ['an address without a route', { drop: island }, 'not-found'],
    ['an empty address', { drop: { ...drop, address: ' ' } }, 'invalid'],
    ['a missing time', { pickup: { ...pickup, time: '' } }, 'invalid'],
    ['a pickup in the past', { pickup: { ...pickup, date: 'Sat, Dec 19, 2020' } }, 'pickup-time-passed'],
    ['a pickup on no known date', { pickup: { ...pickup, date: 'tomorrow' } }, 'invalid'],
    ['oversized details', { packageDetails: 'x'.repeat(1001) }, 'invalid'],
    ['a job while the feature is off', {}, 'conflict', { active: false }],
  ])('refuses %s and debits nothing', async (_, changes, result, settings = {}) => {
    await merge('features/pickDrop', settings);
    expect(await book(changes)).toBe(result);
    expect([await listJobs(), await readBalance()]).toEqual([[], 400]);
  });

  it.each([guest, agent, vendor, managerOf(), admin])('neither quotes nor books for $role', async caller => {
    const refusal = caller.uid ? 'denied' : 'signed-out';
    expect(await call('pickDrop-getPickDropCost', { obj: job }, caller)).toBe(refusal);
    expect(await book({}, caller)).toBe(refusal);
  });

  it("spreads jobs over the active agents, and prefers the customer's default agent", async () => {
    for (const defaultDeliveryAgentId of ['', 'away', 'eva', 'eva']) {
      await merge('users/asha', { defaultDeliveryAgentId });
      await book();
    }
    expect((await listJobs()).map(({ delivery }) => delivery.agentId)).toEqual(['dev', 'eva', 'eva', 'eva']);
  });

  it('passes the open jobs of a blocked agent to another one, or to the next who is active', async () => {
    const sendToUser = vi.spyOn(backend.push, 'sendToUser');
    await merge('users/boss', { role: 'admin', deviceTokens: ['phone'] });
    await merge('users/dev', { name: 'Dev Nair' });
    await merge('users/asha', { defaultDeliveryAgentId: 'dev' });
    for (const packageDetails of ['Keys', 'Books', 'Cake']) await book({ packageDetails });
    const [, picked, delivered] = await listJobs();
    await merge(`${PICK_DROP_ORDERS}/${picked!.id}`, { status: 'picked' });
    await merge(`${PICK_DROP_ORDERS}/${delivered!.id}`, { status: 'delivered' });
    const jobsAre = (expected: object[]) =>
      vi.waitFor(async () =>
        expect((await listJobs()).map(({ status, delivery }) => [status, delivery])).toEqual(expected),
      );

    await merge('users/dev', { active: false });
    const finished = ['delivered', { cost: PRICE, agentId: 'dev' }];
    const taken = { cost: PRICE, agentId: 'eva' };
    // The parcel that was picked up is still with the first agent.
    const pickedUpBy = 'Dev Nair';
    await jobsAre([['pending', taken], ['pending', { ...taken, pickedUpBy }], finished]);
    await merge('users/eva', { role: 'user' });
    const left = { cost: PRICE };
    await jobsAre([['pending', left], ['pending', { ...left, pickedUpBy }], finished]);
    const body = `Pick And Drop: ${picked!.orderId} (Picked up: Dev Nair)`;
    for (const uid of ['eva', 'boss'])
      await vi.waitFor(() => expect(sendToUser).toHaveBeenCalledWith(uid, expect.objectContaining({ body })));

    await merge('users/away', { active: true });
    const found = { ...left, agentId: 'away' };
    await jobsAre([['pending', found], ['pending', { ...found, pickedUpBy }], finished]);
  });

  it('still names who has a parcel after the data of its agent was deleted', async () => {
    await merge('users/dev', { name: 'Dev Nair' });
    await merge('users/asha', { defaultDeliveryAgentId: 'dev' });
    await book();
    const [{ id }] = (await listJobs()) as [PickDropOrder & { id: string }];
    await merge(`${PICK_DROP_ORDERS}/${id}`, { status: 'picked' });
    // So many that they take longer to release than the data to delete.
    const payment = { completed: false, mode: null, details: null };
    const order = { status: 'Confirmed', deliveryAgentId: 'dev', products: [], payment };
    for (let orderId = 1; orderId <= 40; orderId++)
      await merge(`orders/round-${orderId}`, { ...order, orderId });
    await merge('block/dev', { deleteData: true });
    const pickedUpBy = 'Dev Nair';
    await vi.waitFor(async () =>
      expect((await listJobs())[0]?.delivery).toEqual({ cost: PRICE, agentId: 'eva', pickedUpBy }),
    );
  });

  it('leaves a waiting job whose day is over to staff when an agent becomes active', async () => {
    for (const agentId of ['dev', 'eva']) await merge(`users/${agentId}`, { active: false });
    for (const packageDetails of ['Keys', 'Books']) await book({ packageDetails });
    const [old] = await listJobs();
    await merge(`${PICK_DROP_ORDERS}/${old!.id}`, { pickup: { date: 'Sat, Dec 19, 2020' } });
    await merge('users/away', { active: true });
    await vi.waitFor(async () =>
      expect((await listJobs()).map(({ delivery }) => delivery.agentId)).toEqual([undefined, 'away']),
    );
  });

  it('notifies each agent who gets a job, administrators if there is none, and the customer of a cancellation', async () => {
    const sendToUser = vi.spyOn(backend.push, 'sendToUser');
    await merge('users/boss', { role: 'admin', deviceTokens: ['phone'] });
    await merge('users/max', { role: 'manager', deviceTokens: ['tablet'] });
    await merge('features/managers/managersList/max', { active: true, permissions: ['admin-orders'] });
    await book();
    const [{ id, orderId }] = (await listJobs()) as [PickDropOrder & { id: string }];
    const changes = [{ delivery: { agentId: 'eva' } }, { status: 'picked' }, { delivery: { agentId: '' } }];
    for (const change of [...changes, { status: 'cancelled' }])
      await merge(`${PICK_DROP_ORDERS}/${id}`, change);
    const notification = { title: 'New Order Placed', body: `Pick And Drop: ${orderId}` };
    // Those of earlier tests may still be on their way.
    const recipients = () =>
      sendToUser.mock.calls.filter(([, sent]) => sent.body === notification.body).map(([uid]) => uid);
    await vi.waitFor(() => expect(recipients().toSorted()).toEqual(['boss', 'dev', 'eva']));
    expect(sendToUser).toHaveBeenCalledWith('boss', notification);
    expect(sendToUser).toHaveBeenCalledWith('eva', { ...notification, link: { type: 'pickDropMsg' } });
    expect(await store.read('chats/asha')).toMatchObject({
      lastMessage: `Pick And Drop: ${orderId} (Cancelled)`,
      unreadAdminMsgs: 1,
    });
  });

  it.each([
    ['picked', PRICE, 400],
    ['picked', 20, 400],
    ['delivered', PRICE, 313.32],
  ])('refunds a cancellation once, and only of an open job (%s, now %d)', async (from, cost, balance) => {
    await book();
    const [{ id }] = (await listJobs()) as [PickDropOrder & { id: string }];
    await merge(`${PICK_DROP_ORDERS}/${id}`, { delivery: { cost } });
    for (const status of [from, 'cancelled', from, 'cancelled'])
      await merge(`${PICK_DROP_ORDERS}/${id}`, { status });
    expect(await readBalance()).toBe(balance);
  });
});

describe('access rules', () => {
  const otherAgent = { ...agent, uid: 'eva' };
  const everyone = {
    guest,
    shopper,
    otherShopper,
    agent,
    otherAgent,
    vendor,
    manager: managerOf(),
    orderManager: managerOf('admin-orders'),
    admin,
  };
  const PATH = `${PICK_DROP_ORDERS}/job`;
  type Operation = (as: ReturnType<typeof asCaller>) => Promise<boolean | void>;
  const update =
    (fields: Record<string, unknown>): Operation =>
    as =>
      as.update(PATH, fields);

  it.each<[string, string, Operation, string[]]>([
    ['read', 'pending', async as => !!(await as.read(PATH)), ['shopper', 'agent', 'orderManager', 'admin']],
    [
      'list',
      'pending',
      async as => (await as.list(PICK_DROP_ORDERS)).length > 0,
      ['shopper', 'agent', 'orderManager', 'admin'],
    ],
    ['pick up', 'pending', update({ status: 'picked' }), ['agent']],
    ['deliver', 'picked', update({ status: 'delivered' }), ['agent']],
    ['deliver', 'pending', update({ status: 'delivered' }), []],
    ['deliver', 'cancelled', update({ status: 'delivered' }), []],
    ['reopen', 'delivered', update({ status: 'picked' }), []],
    ['cancel', 'pending', update({ status: 'cancelled' }), []],
    ['reprice', 'pending', update({ status: 'picked', 'delivery.cost': 1 }), []],
    ['take over', 'pending', update({ 'delivery.agentId': 'eva' }), []],
    ['delete', 'pending', as => as.delete(PATH), []],
    ['write', 'pending', as => as.set(`${PATH}2`, { user: { id: 'asha' }, status: 'pending' }), []],
  ])('decides who may %s a %s job', async (_, status, operation, expected) => {
    const allowed: string[] = [];
    for (const [name, caller] of Object.entries(everyone)) {
      await merge(PATH, { user: { id: 'asha' }, delivery: { agentId: 'dev', cost: PRICE }, status });
      if ((await operation(asCaller(store, caller)).catch(() => false)) !== false) allowed.push(name);
    }
    expect(allowed).toEqual(expected);
  });
});
