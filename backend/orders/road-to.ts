import type { Position } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { Places } from '../places/places.ts';
import type { OrderTerms } from './shop-terms.ts';

/** Kilometres from the shop, where they make the price. Undefined when nobody knows where the address lies. */
export async function roadTo(
  address: Address,
  { delivery, store }: Pick<OrderTerms, 'delivery' | 'store'>,
  places: Places,
): Promise<number | undefined> {
  const shop = positionIn(store.storeAddress);
  if (!delivery.isKmBasedDelivery || !shop) return undefined;
  const home = positionIn(address) ?? (await positionOf(address, places));
  const [metres] = home ? await places.distances(shop, [home]) : [];
  return metres === undefined ? undefined : metres / 1000;
}

function positionIn(place: { lat: number | null; lng: number | null } | undefined): Position | undefined {
  const { lat, lng } = place ?? {};
  return typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : undefined;
}

async function positionOf({ address, city, state, pincode }: Address, places: Places) {
  const { status, results } = await places.find([address, city, state, pincode].filter(Boolean).join(', '));
  if (status !== 'OK' && status !== 'ZERO_RESULTS') throw new Error(`The maps service answered ${status}`);
  return results[0]?.geometry.location;
}
