import { isStorePickup } from '#domain/order/destination';
import { deliveryTerms } from '#domain/pricing/delivery-charge';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import { readSettings } from '#domain/settings/read-settings';
import type { ProductSubscription, Recipient } from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { isAddress } from '../orders/checkout/order-fields.ts';
import { resolveRegion } from '../orders/checkout/order-region.ts';
import { isOwnNumber } from '../users/read-contact.ts';

/**
 * Returns the subscription's address as its customer has edited it since, with the region that serves it. Returns nothing if it
 * is unchanged or deleted, or if the shop does not deliver the product there.
 */
export async function findEditedAddress(
  { userId, address, regionId, storePickupObj, line }: ProductSubscription,
  tx: Transaction,
): Promise<Partial<Recipient>> {
  if (!address.id || isStorePickup({ storePickupObj })) return {};
  const saved = await tx.read(`users/${userId}/addresses/${address.id}`);
  if (!saved || !isAddress(saved) || +saved.createdAt === +address.createdAt) return {};
  const delivery = await readSettings(tx, 'features/delivery');
  const isServed =
    deliveryTerms(delivery, saved.pincode, [line]).isDeliverable &&
    !(await findProductsNotInRegion([line], { address: saved, chosenRegion: regionId }, tx)).length;
  const user = await tx.read(`users/${userId}`);
  if (!isServed || !user) return {};
  return {
    address: saved,
    isPhoneVerified: await isOwnNumber(saved.phoneNo, user, tx),
    ...(await resolveRegion({ address: saved, ...(regionId && { regionId }) }, tx)),
  };
}
