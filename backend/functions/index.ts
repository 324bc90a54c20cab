import { Refused } from '#domain/cloud/refused';
import type { Call, Callable } from './callable.ts';
import { getUpdatedCartProducts } from './cart/get-updated-cart-products.ts';
import { getAddressFromLatLng } from './location/get-address-from-lat-lng.ts';
import { getLatLngFromAddress } from './location/get-lat-lng-from-address.ts';
import { getLatLng } from './location/get-lat-lng.ts';
import { getVendorDistances } from './location/get-vendor-distances.ts';
import { getNearestStoreRegion } from './orders/get-nearest-store-region.ts';
import { getOrderPaymentDetails } from './orders/get-order-payment-details.ts';
import { manageInventory } from './orders/manage-inventory.ts';
import { verifyCouponCode } from './orders/verify-coupon-code.ts';
import { makeCopies } from './products/make-copies.ts';
import { sendPriceRequest } from './products/send-price-request.ts';
import { findProducts } from './search/find-products.ts';
import { checkUserExistenceByPhone } from './users/check-user-existence-by-phone.ts';
import { generateReferralLinkForSingleUser } from './users/generate-referral-link-for-single-user.ts';

/** All that the app can call by name. */
const callables: readonly Callable[] = [
  checkUserExistenceByPhone,
  findProducts,
  generateReferralLinkForSingleUser,
  getAddressFromLatLng,
  getLatLng,
  getLatLngFromAddress,
  getNearestStoreRegion,
  getOrderPaymentDetails,
  getUpdatedCartProducts,
  getVendorDistances,
  makeCopies,
  manageInventory,
  sendPriceRequest,
  verifyCouponCode,
];

const byName = new Map(callables.map(callable => [callable.name, callable]));

export async function callFunction(name: string, argument: unknown, call: Call): Promise<unknown> {
  const callable = byName.get(name);
  if (!callable) throw new Refused('not-found', `There is no function ${name}`);
  const { caller } = call;
  if (!callable.may(caller))
    throw new Refused(caller.uid ? 'denied' : 'signed-out', `${name} is not for you`);
  return callable.run(argument, call);
}
