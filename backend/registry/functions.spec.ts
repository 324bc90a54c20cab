import { expect, it } from 'vitest';
import { startTestServer } from '#backend/testing/start-test-server';
import { callables } from './functions.ts';

const server = await startTestServer();
const guest = await server.connect();
const call = (name: string, argument: unknown) => guest.request({ do: 'call', name, argument });

it.each([
  ['an unknown function', 'users-deleteEverybody', null, 'not-found'],
  ['the name of an Object.prototype member', 'toString', null, 'not-found'],
  ['an argument of the wrong type', 'users-checkUserExistenceByPhone', { $gt: '' }, 'invalid'],
  ['a missing argument', 'orders-getNearestStoreRegion', undefined, 'invalid'],
  ['a caller without access, before parsing the argument', 'location-getLatLng', null, 'signed-out'],
])('rejects %s', async (_, name, argument, code) => {
  await expect(call(name, argument)).rejects.toMatchObject({ code });
});

it('registers each function under its own name', () => {
  const names = Object.values(callables).map(({ name }) => name);
  expect(names).toEqual(Object.keys(callables));
});

it('names the invalid field of an argument', async () => {
  const result = call('orders-getNearestStoreRegion', { location: { lat: '10', lng: 76 } });
  await expect(result).rejects.toThrow(/^Invalid argument location\.lat: /);
});

it.each([
  ['cart-getUpdatedCartProducts', ''],
  ['orders-getOrderPaymentDetails', undefined],
])('returns an empty result when the app calls %s at startup', async (name, argument) => {
  expect(await call(name, argument)).toEqual({});
});
