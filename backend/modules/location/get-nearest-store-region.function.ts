import { z } from 'zod';
import { findNearestRegion } from '#domain/region/nearest-region';
import { positionSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** Returns the region of a device's location. */
export const getNearestStoreRegion = callable({
  name: 'orders-getNearestStoreRegion',
  allow: allowAnyone,
  input: z.object({ location: positionSchema }),
  run: async ({ location }, { backend: { store } }) => {
    // The client also sends a list of regions, but only the stored ones are trusted.
    const regions = await store.list('features/multiRegion/regions', { where: [['active', '==', true]] });
    return findNearestRegion(location, regions, store);
  },
});
