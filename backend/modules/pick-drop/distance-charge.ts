import { ApiError } from '#domain/cloud/api-error';
import type { PickDropSettings } from '#domain/pick-drop/pick-drop-price';
import type { LatLng } from '#domain/places/geocoding';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import { ExpiringCache } from '#backend/lib/expiring-cache';
import { minutes } from '#backend/lib/rate-limiter';
import type { CallContext } from '../callable.ts';

/** Booking measures the same route as the quote before it, and each maps request costs money. */
const metersCache = new ExpiringCache<number | undefined>(10_000, minutes(24 * 60));

/** Throws `conflict` while the shop does not offer pick-and-drop. */
export async function loadPickDropSettings({ backend }: CallContext): Promise<PickDropSettings> {
  if (!(await isFeatureOn('pickDrop', backend.store)))
    throw new ApiError('conflict', 'Pick-and-drop is not offered');
  return readSettings(backend.store, 'features/pickDrop');
}

/**
 * Returns the distance part of a job's price, before tax. The positions count, because the agent drives to them: the texts of
 * the addresses are only notes. Throws `not-found` if no road connects the two stops, or if they are the same place.
 */
export async function distanceCharge(
  { pickup, drop }: { pickup: LatLng; drop: LatLng },
  { costPerKm }: PickDropSettings,
  { backend }: CallContext,
): Promise<number> {
  if (!costPerKm) return 0;
  const measure = async () => (await backend.maps.distances(pickup, [drop]))[0];
  const meters = await metersCache.get([pickup.lat, pickup.lng, drop.lat, drop.lng].join(), measure);
  if (!meters) throw new ApiError('not-found', 'There is no route between the addresses');
  return roundMoney((meters / 1000) * costPerKm);
}
