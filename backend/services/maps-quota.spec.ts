import { expect, it } from 'vitest';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { MapsQuota } from './maps-quota.ts';

const store = await openTestStore();

it('keeps maps requests available to a new customer and a new guest after others have used up their share', async () => {
  const quota = new MapsQuota(store, 600);
  const maps = { placePosition: async () => ({ lat: 10, lng: 76 }) } as unknown as MapsProvider;
  /** Returns how many of the requests were admitted. */
  const request = async (client: { uid: string | undefined; address: string }, count: number) => {
    const limited = quota.limit(maps, client);
    const outcomes = await Promise.allSettled(Array.from({ length: count }, () => limited.placePosition('')));
    return outcomes.filter(({ status }) => status === 'fulfilled').length;
  };
  const address = '198.51.100.1';
  for (let index = 0; index < 10; index++)
    await request({ uid: undefined, address: `203.0.113.${index}` }, 40);
  expect(await request({ uid: undefined, address }, 2)).toBe(2);
  for (let index = 0; index < 10; index++) await request({ uid: `greedy ${index}`, address }, 40);
  expect(await request({ uid: 'asha', address }, 5)).toBe(5);
});
