import { ApiError } from '#domain/cloud/api-error';
import type { LatLng } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { ExpiringCache } from '#backend/lib/expiring-cache';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import type { OrderSettings } from './order-settings.ts';

/** Checkout asks for a new quote after every change, and each maps request costs money. */
const distanceCache = new ExpiringCache<number | undefined>(10_000, minutes(24 * 60));

/**
 * Road distance from the store. Undefined if delivery is not priced by distance or a location is unknown, and 'failed'
 * if the maps service does not answer. The address is geocoded here, because the coordinates that a client sends could
 * be those of the store.
 */
export async function deliveryDistanceKm(
  { address, city, state, pincode }: Partial<Address>,
  { delivery, store }: Pick<OrderSettings, 'delivery' | 'store'>,
  maps: MapsProvider,
): Promise<number | 'failed' | undefined> {
  const { lat, lng } = store.storeAddress ?? {};
  if (!delivery.isKmBasedDelivery || typeof lat !== 'number' || typeof lng !== 'number') return undefined;
  const area = [city, state, pincode];
  const measure = async () => {
    const destination = (await geocode([address, ...area], maps)) ?? (await geocode(area, maps));
    const [meters] = destination ? await maps.distances({ lat, lng }, [destination]) : [];
    return meters === undefined ? undefined : meters / 1000;
  };
  return distanceCache.get(JSON.stringify([lat, lng, address, area]), measure).catch((cause: unknown) => {
    if (cause instanceof ApiError) throw cause;
    logger.error('The delivery distance could not be determined:', cause);
    return 'failed' as const;
  });
}

async function geocode(
  parts: readonly (string | undefined)[],
  maps: MapsProvider,
): Promise<LatLng | undefined> {
  const { status, results } = await maps.geocode(parts.filter(Boolean).join(', '));
  if (status !== 'OK' && status !== 'ZERO_RESULTS') throw new Error(`Geocoding failed with status ${status}`);
  return results[0]?.geometry.location;
}
