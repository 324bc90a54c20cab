import { expect, it } from 'vitest';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { guest, type Caller } from '#backend/engine/access/caller';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { MapsQuota } from './maps-quota.ts';

const store = await openTestStore();

it('keeps maps requests available to new customers and guests after others have used up their share, and to staff', async () => {
  const quota = new MapsQuota(store, 600);
  const maps = { placePosition: async () => ({ lat: 10, lng: 76 }) } as unknown as MapsProvider;
  /** Returns how many of the requests were admitted. */
  const request = async (role: Caller['role'], uid: string | undefined, address: string, count: number) => {
    const limited = quota.limit(maps, { uid, address, caller: { ...guest, role } });
    const outcomes = await Promise.allSettled(Array.from({ length: count }, () => limited.placePosition('')));
    return outcomes.filter(({ status }) => status === 'fulfilled').length;
  };
  const address = '198.51.100.1';
  for (let index = 0; index < 10; index++) await request('guest', undefined, `203.0.113.${index}`, 40);
  expect(await request('guest', undefined, address, 2)).toBe(2);
  for (let index = 0; index < 10; index++) await request('user', `greedy ${index}`, address, 40);
  expect(await request('user', 'asha', address, 5)).toBe(5);
  for (const uid of ['dev', 'ravi', 'meera'])
    expect(await request('deliveryAgent', uid, address, 301)).toBe(300);
});
