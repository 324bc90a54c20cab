import type { DocumentReader } from '../cloud/document-reader.ts';
import type { WithId } from '../cloud/values.ts';
import type { LatLng } from '../places/geocoding.ts';
import { haversineKm } from '../places/haversine.ts';
import type { NearestRegion, Region } from './region.ts';

/** Returns the region whose store is nearest in a straight line, and whether the location is in its delivery radius. */
export async function findNearestRegion(
  location: LatLng,
  regions: readonly WithId<Region>[],
  documents: Pick<DocumentReader, 'read'>,
): Promise<NearestRegion> {
  const stores = await Promise.all(
    regions.map(async region => ({ region, position: await readStorePosition(region, documents) })),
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
}

/** Returns the region's own position, or else that of its vendor. */
async function readStorePosition(
  region: Region,
  documents: Pick<DocumentReader, 'read'>,
): Promise<LatLng | undefined> {
  const vendor = region.vendorId
    ? await documents.read(`features/multiVendor/vendors/${region.vendorId}`)
    : undefined;
  const candidates = [region, vendor?.vendorAddress ?? {}];
  return candidates.find(
    (candidate): candidate is LatLng => candidate.lat !== undefined && candidate.lng !== undefined,
  );
}
