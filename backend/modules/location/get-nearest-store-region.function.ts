import type { LatLng } from '#domain/places/geocoding';
import type { NearestRegion, Region } from '#domain/region/region';
import type { Vendor } from '#domain/vendor/vendor';
import type { DocumentStore } from '#backend/engine/store/store';
import { haversineKm } from '#backend/integrations/maps/haversine';
import { number, record } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** The region whose shop is nearest to a phone, in a straight line, and whether that shop delivers so far. */
export const getNearestStoreRegion = callable(
  'orders-getNearestStoreRegion',
  allowAnyone,
  async (argument, { backend: { store } }): Promise<NearestRegion> => {
    const { lat, lng } = record(record(argument)['location']);
    const here = { lat: number(lat), lng: number(lng) };
    // The phone sends its list of regions along, but who serves which is the shop's word.
    const regions = await store.list<Region>('features/multiRegion/regions', {
      where: [['active', '==', true]],
    });
    const shops = await Promise.all(
      regions.map(async region => ({ region, at: await positionOf(region, store) })),
    );
    const [nearest] = shops
      .flatMap(({ region, at }) => (at ? [{ region, distance: haversineKm(here, at) }] : []))
      .sort((one, other) => one.distance - other.distance);
    // Where no shop has a position nobody knows; "not deliverable" would shut the person out.
    if (!nearest) return { status: 'failure' };
    const { id, name, vendorId, radiusKm = Infinity } = nearest.region;
    return {
      status: 'success',
      deliverable: nearest.distance <= radiusKm,
      region: { id, name, ...(vendorId && { vendorId }) },
    };
  },
);

/** Its own, or that of the vendor who serves it. */
async function positionOf(region: Region, store: DocumentStore): Promise<LatLng | undefined> {
  const vendor = region.vendorId
    ? await store.read<Vendor>(`features/multiVendor/vendors/${region.vendorId}`)
    : undefined;
  const places = [region, vendor?.vendorAddress ?? {}];
  return places.find((place): place is LatLng => place.lat !== undefined && place.lng !== undefined);
}
