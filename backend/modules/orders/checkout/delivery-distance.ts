import { ApiError } from '#domain/cloud/api-error';
import type { LatLng } from '#domain/places/geocoding';
import type { DeliveryDistance } from '#domain/pricing/delivery-charge';
import type { Address } from '#domain/user/address';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { ExpiringCache } from '#backend/lib/expiring-cache';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import type { OrderSettings } from './order-settings.ts';

/** Checkout asks for a new quote after every change, and each maps request costs money. */
const distanceCache = new ExpiringCache<DeliveryDistance>(10_000, minutes(24 * 60));

/**
 * Returns the road distance from the store, or "unknown" if no road leads to the address or the maps service does not
 * answer. The address is geocoded here, because the coordinates that a client sends could be those of the store.
 */
export async function deliveryDistanceKm(
  { address, city, state, pincode }: Partial<Address>,
  { delivery, store }: Pick<OrderSettings, 'delivery' | 'store'>,
  maps: MapsProvider,
): Promise<DeliveryDistance> {
  const { lat, lng } = store.storeAddress ?? {};
  if (!delivery.isKmBasedDelivery || typeof lat !== 'number' || typeof lng !== 'number') return undefined;
  const area = [city, state, pincode];
  const measure = async (): Promise<DeliveryDistance> => {
    const destination = (await geocode([address, ...area], maps)) ?? (await geocode(area, maps));
    if (!destination) return undefined;
    const [meters] = await maps.distances({ lat, lng }, [destination]);
    return meters === undefined ? 'unknown' : meters / 1000;
  };
  return distanceCache.get(JSON.stringify([lat, lng, address, area]), measure).catch((cause: unknown) => {
    if (cause instanceof ApiError) throw cause;
    logger.error('The delivery distance could not be determined:', cause);
    return 'unknown' as const;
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
