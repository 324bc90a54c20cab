import { z } from 'zod';
import type { CartItem } from '#domain/cart/cart-item';
import { isTaxed } from '#domain/pricing/calculate-quote';
import {
  toSubscriptionTerms,
  type Recipient,
  type SubscriptionTerms,
} from '#domain/subscription/product-subscription';
import { findSubscriptionIssue } from '#domain/subscription/subscription-issue';
import type { SubscriptionRequest } from '#domain/subscription/subscription-request';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import type { Address } from '#domain/user/address';
import type { Transaction } from '#backend/engine/store/transaction';
import { idSchema, textSchema } from '../arguments.ts';
import { buildOrderLine } from '../orders/checkout/build-order-line.ts';
import { isAddress } from '../orders/checkout/order-fields.ts';
import { loadOrderSettings, loadPricingContext } from '../orders/checkout/order-settings.ts';
import { resolveRegion } from '../orders/checkout/order-region.ts';
import { rejectIssue, rejectOrder } from '../orders/checkout/reject-order.ts';
import { subscriptionPlanSchema } from '../orders/checkout/subscription-plan.schema.ts';
import { ROUNDING_TOLERANCE } from '../orders/checkout/verify-total.ts';
import { amountSchema } from '../payments/order/order-choices.schema.ts';
import { isOwnNumber } from '../users/read-contact.ts';

const addressSchema = z.custom<Address>(isAddress, 'Invalid address');

export const requestIdSchema = idSchema.max(40);

export const subscriptionRequestSchema = subscriptionPlanSchema.extend({
  product: z.object({
    productId: idSchema,
    parentProductId: idSchema.optional(),
    variantValue: textSchema.optional(),
  }),
  address: addressSchema,
  billingAddress: addressSchema,
  amountPayable: amountSchema,
  regionId: textSchema.optional(),
});

/** Prices a subscription that is bought without an order. Throws unless the shop sells it as the customer saw it. */
export async function priceSubscription(
  request: SubscriptionRequest,
  uid: string,
  tx: Transaction,
): Promise<SubscriptionTerms & Recipient> {
  const { product, address, billingAddress, totalDeliveries: quantity } = request;
  const user = await tx.read(`users/${uid}`);
  const settings = await loadOrderSettings(tx);
  if (!user) return rejectOrder('order-changed');

  const item = {
    ...product,
    quantity,
    orderType: 'subscription',
    subData: request,
  } satisfies Partial<CartItem>;
  const pricing = await loadPricingContext(uid, tx.now, tx);
  const line = await buildOrderLine(item as Partial<CartItem> as CartItem, pricing, isTaxed(settings), tx);
  const notInRegion = await findProductsNotInRegion([line], { address, chosenRegion: request.regionId }, tx);
  rejectIssue(findSubscriptionIssue(line, { pincode: address.pincode, notInRegion }, settings));
  const terms = toSubscriptionTerms(line);
  if (Math.abs(terms.amountPayable - request.amountPayable) >= ROUNDING_TOLERANCE)
    rejectOrder('order-changed');

  return {
    ...terms,
    userId: uid,
    userName: user.name,
    address,
    isPhoneVerified: await isOwnNumber(address.phoneNo, user, tx),
    billingAddress,
    customerGstNo: user.customerGstNo ?? '',
    ...(await resolveRegion(request, tx)),
    storePickupObj: {},
  };
}
