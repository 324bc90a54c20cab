import { beforeEach, expect, it } from 'vitest';
import type { Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';

const { backend } = await startTestServer();
const { store } = backend;
const { admin, guest, shopper, agent, vendor } = callers;

const accept = (caller: Caller, id: string) =>
  callFunction('products-acceptPriceRequest', id, {
    caller,
    clientIp: '',
    connectionSignal: new AbortController().signal,
    backend,
  });

beforeEach(() =>
  store.transaction(async tx => {
    for (const uid of ['asha', 'ravi']) await tx.set(`users/${uid}`, { name: uid });
    await tx.set('priceRequests/asha', { name: 'Asha', active: false, createdOn: tx.now });
  }),
);

it.each([admin, managerOf('price-requests')])(
  'lets the $role accept a request and reject it again',
  async caller => {
    const as = asCaller(store, caller);
    await expect(as.update('priceRequests/asha', { active: true })).rejects.toMatchObject({ code: 'denied' });
    expect(await accept(caller, 'asha')).toEqual({ status: 'accepted' });
    expect(await as.list('priceRequests')).toMatchObject([{ id: 'asha', active: true }]);
    expect(await store.read('users/asha')).toMatchObject({ showPrices: true });

    await as.update('priceRequests/asha', { active: false });
    await as.update('users/asha', { showPrices: false });
    expect(await store.read('users/asha')).toMatchObject({ showPrices: false });
  },
);

it.each([guest, shopper, agent, vendor, managerOf('admin-allusers')])(
  'gives a $role without permission no access',
  async caller => {
    await accept(admin, 'asha');
    const as = asCaller(store, caller);
    const attempts = [
      accept(caller, 'asha'),
      as.list('priceRequests'),
      as.update('priceRequests/asha', { active: false }),
      as.set('priceRequests/ravi', { active: true }),
    ];
    expect((await Promise.allSettled(attempts)).map(({ status }) => status)).toEqual(
      Array(4).fill('rejected'),
    );
  },
);

it('shows no prices to a user who has not asked', async () => {
  expect(await accept(admin, 'ravi')).toEqual({ status: 'not_found' });
  expect(await store.read('users/ravi')).not.toHaveProperty('showPrices');
});
