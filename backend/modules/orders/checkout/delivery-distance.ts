import type { LatLng } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import type { OrderSettings } from './order-settings.ts';

/** Road distance from the store. Undefined if delivery is not priced by distance or a location is unknown. */
export async function deliveryDistanceKm(
  address: Partial<Address>,
  { delivery, store }: Pick<OrderSettings, 'delivery' | 'store'>,
  maps: MapsProvider,
): Promise<number | undefined> {
  const origin = toLatLng(store.storeAddress);
  if (!delivery.isKmBasedDelivery || !origin) return undefined;
  const destination = toLatLng(address) ?? (await geocodeAddress(address, maps));
  const [meters] = destination ? await maps.distances(origin, [destination]) : [];
  return meters === undefined ? undefined : meters / 1000;
}

function toLatLng(address: Partial<Pick<Address, 'lat' | 'lng'>> | undefined): LatLng | undefined {
  const { lat, lng } = address ?? {};
  return typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : undefined;
}

async function geocodeAddress({ address, city, state, pincode }: Partial<Address>, maps: MapsProvider) {
  const { status, results } = await maps.geocode([address, city, state, pincode].filter(Boolean).join(', '));
  if (status !== 'OK' && status !== 'ZERO_RESULTS') throw new Error(`Geocoding failed with status ${status}`);
  return results[0]?.geometry.location;
}
