import { z } from 'zod';
import type { LatLng } from '#domain/places/geocoding';
import type { NearestRegion, Region } from '#domain/region/region';
import type { DocumentStore } from '#backend/engine/store/store';
import { haversineKm } from '#backend/integrations/maps/haversine';
import { latLngSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** Returns the region whose store is nearest in a straight line, and whether the location is in its delivery radius. */
export const getNearestStoreRegion = callable({
  name: 'orders-getNearestStoreRegion',
  allow: allowAnyone,
  input: z.object({ location: latLngSchema }),
  run: async ({ location }, { backend: { store } }): Promise<NearestRegion> => {
    // The client also sends a list of regions, but only the stored ones are trusted.
    const regions = await store.list('features/multiRegion/regions', {
      where: [['active', '==', true]],
    });
    const stores = await Promise.all(
      regions.map(async region => ({ region, position: await loadStorePosition(region, store) })),
    );
    const [nearest] = stores
      .flatMap(({ region, position }) =>
        position ? [{ region, distance: haversineKm(location, position) }] : [],
      )
      .sort((one, other) => one.distance - other.distance);
    // No store has a position, so the result is unknown. "Not deliverable" would lock the user out.
    if (!nearest) return { status: 'failure' };
    const { id, name, vendorId, radiusKm = Infinity } = nearest.region;
    return {
      status: 'success',
      deliverable: nearest.distance <= radiusKm,
      region: { id, name, ...(vendorId && { vendorId }) },
    };
  },
});

/** Returns the region's own position, or else that of its vendor. */
async function loadStorePosition(region: Region, store: DocumentStore): Promise<LatLng | undefined> {
  const vendor = region.vendorId
    ? await store.read(`features/multiVendor/vendors/${region.vendorId}`)
    : undefined;
  const candidates = [region, vendor?.vendorAddress ?? {}];
  return candidates.find(
    (candidate): candidate is LatLng => candidate.lat !== undefined && candidate.lng !== undefined,
  );
}
