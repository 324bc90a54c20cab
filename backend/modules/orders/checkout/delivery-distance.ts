import type { LatLng } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import type { OrderSettings } from './order-settings.ts';

/** Kilometres from the shop, where they make the price. Undefined when nobody knows where the address lies. */
export async function deliveryDistanceKm(
  address: Address,
  { delivery, store }: Pick<OrderSettings, 'delivery' | 'store'>,
  places: MapsProvider,
): Promise<number | undefined> {
  const shop = positionIn(store.storeAddress);
  if (!delivery.isKmBasedDelivery || !shop) return undefined;
  const home = positionIn(address) ?? (await positionOf(address, places));
  const [metres] = home ? await places.distances(shop, [home]) : [];
  return metres === undefined ? undefined : metres / 1000;
}

function positionIn(place: { lat: number | null; lng: number | null } | undefined): LatLng | undefined {
  const { lat, lng } = place ?? {};
  return typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : undefined;
}

async function positionOf({ address, city, state, pincode }: Address, places: MapsProvider) {
  const { status, results } = await places.geocode(
    [address, city, state, pincode].filter(Boolean).join(', '),
  );
  if (status !== 'OK' && status !== 'ZERO_RESULTS') throw new Error(`The maps service answered ${status}`);
  return results[0]?.geometry.location;
}
