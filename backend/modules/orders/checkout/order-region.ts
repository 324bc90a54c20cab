import { isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import { findServingRegions } from '#domain/region/region-supply';
import type { Transaction } from '#backend/engine/store/transaction';

/** An order or subscription, as a client submits it, with the id of the region that the customer shops in. */
type Submitted = Pick<Order, 'address'> & Partial<Pick<Order, 'regionId' | 'storePickupObj'>>;

/**
 * Returns the region that delivers an order: the one that the customer shops in, unless it does not serve the address. An
 * address that several other regions serve belongs to none of them, until staff decide.
 */
export async function resolveRegion(
  { address, regionId, storePickupObj = {} }: Submitted,
  tx: Transaction,
): Promise<Pick<Order, 'region' | 'regionId' | 'vendorId'>> {
  const destination = isStorePickup({ storePickupObj }) ? {} : { address };
  const serving = (await findServingRegions({ ...destination, chosenRegion: regionId }, tx)) ?? [];
  const region = serving.length === 1 ? serving[0] : serving.find(({ id }) => id === regionId);
  return region
    ? { region: region.name, regionId: region.id, vendorId: region.vendorId ?? '' }
    : { region: '', vendorId: '' };
}
