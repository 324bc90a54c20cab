import type { WithId } from '#domain/cloud/values';
import { isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import { findProductsNotInRegion, findServingRegions } from '#domain/region/region-supply';
import type { Region } from '#domain/region/region';
import { isFeatureOn } from '#domain/settings/shop-offer';
import type { Transaction } from '#backend/engine/store/transaction';

/** An order or subscription, as a client submits it. Earlier versions of the app send only the region's name. */
type Submitted = Pick<Order, 'address'> & Partial<Pick<Order, 'region' | 'regionId' | 'storePickupObj'>>;

type RegionFields = Pick<Order, 'region' | 'regionId' | 'vendorId'>;

/**
 * Returns the region that delivers an order: the one that the customer shops in, unless it does not serve the address. An
 * address that several other regions serve belongs to none of them, until staff decide.
 */
export async function resolveRegion(submitted: Submitted, tx: Transaction): Promise<RegionFields> {
  const { address, storePickupObj = {} } = submitted;
  const chosen = await findChosenRegion(submitted, tx);
  const serving = isStorePickup({ storePickupObj })
    ? undefined
    : await findServingRegions({ address, chosenRegion: chosen?.id }, tx);
  const isServed = !serving || serving.some(({ id }) => id === chosen?.id);
  const region = isServed ? chosen : serving.length === 1 ? serving[0] : undefined;
  return region
    ? { region: region.name, regionId: region.id, vendorId: region.vendorId ?? '' }
    : { region: '', vendorId: '' };
}

/** Returns the ids of the products that cannot be delivered to the address, because its region does not have them. */
export async function findNotInRegion(
  lines: Parameters<typeof findProductsNotInRegion>[0],
  submitted: Submitted,
  tx: Transaction,
): Promise<readonly string[]> {
  const chosen = await findChosenRegion(submitted, tx);
  return findProductsNotInRegion(lines, { address: submitted.address, chosenRegion: chosen?.id }, tx);
}

/**
 * Returns the active region that the customer shops in, also under a name that it had when they chose it. Devices keep the
 * customer's region after the shop has switched off its regions, so that it no longer applies.
 */
async function findChosenRegion(
  { region: name, regionId }: Pick<Submitted, 'region' | 'regionId'>,
  tx: Transaction,
): Promise<WithId<Region> | undefined> {
  if ((!name && !regionId) || !(await isFeatureOn('multiRegion', tx))) return undefined;
  const conditions = [
    ...(regionId ? [['$id', '==', String(regionId)] as const] : []),
    ...(name ? [['name', '==', String(name)] as const, ['formerNames', 'has', String(name)] as const] : []),
  ];
  for (const condition of conditions) {
    const where = [condition, ['active', '==', true]] as const;
    const [region] = await tx.list('features/multiRegion/regions', { where, limit: 1 });
    if (region) return region;
  }
  return undefined;
}
