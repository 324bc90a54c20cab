import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { CustomDeliveryOption } from '#domain/delivery/delivery-settings';
import { isOptionAvailable } from '#domain/delivery/delivery-options';
import type { OrderQuote } from '#domain/order/order-quote';
import { isTaxed, calculateQuote } from '#domain/pricing/calculate-quote';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import { checkStateCode } from '#domain/region/state-code';
import { readSettings } from '#domain/settings/read-settings';
import { priceLines } from './checkout/price-lines.ts';
import { saveQuote } from './checkout/quotes.ts';
import { deliveryDistanceKm } from './checkout/delivery-distance.ts';
import { loadPricingContext, loadOrderSettings, pricingPaths } from './checkout/order-settings.ts';
import { textSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';
import { isShopper } from '#backend/engine/access/caller';
import { cartItemsSchema } from './checkout/cart-items.schema.ts';

const addressField = z.string().max(1000).optional();

const inputSchema = z.object({
  // No defaults: the order finds its quote by the same address.
  address: z.object({
    pincode: textSchema,
    address: addressField,
    city: addressField,
    state: addressField,
    stateCode: addressField,
    lat: z.number().nullish(),
    lng: z.number().nullish(),
  }),
  products: cartItemsSchema,
  /** The region that the customer shops in. */
  regionId: textSchema.optional(),
  // Only the id of the delivery option is used. Its charges are read from the database.
  customDeliverySettings: z.object({ id: textSchema.regex(/^[^/]*$/).nullish() }).nullish(),
});

/** Returns and saves a quote for the cart items at an address, with current prices, tax and delivery charges. */
export const getOrderPaymentDetails = callable({
  name: 'orders-getOrderPaymentDetails',
  allow: allowAnyone,
  input: inputSchema.nullish(),
  run: async (input, { caller, backend: { store, maps } }): Promise<OrderQuote> => {
    // The app calls this at startup without an argument, and ignores the result.
    if (!input) return {} as OrderQuote;
    if (!isShopper(caller)) throw new ApiError('denied', 'Only shoppers can request a quote');

    const { address, products, regionId, customDeliverySettings } = input;
    const lines = products.filter(({ orderType }) => orderType !== 'free');
    const optionId = customDeliverySettings?.id ?? 'standard';
    const option = optionId === 'standard' ? '' : optionId;
    const reader = await store.prefetch(pricingPaths(caller.uid, lines));
    const settings = await loadOrderSettings(reader, option);
    if (option) {
      const stateCode = checkStateCode(address, (await readSettings(reader, 'settings/states')).codes);
      if (!isOptionAvailable({ ...address, stateCode }, settings.delivery as CustomDeliveryOption))
        throw new ApiError('invalid', `${option} is not offered at this address`);
    }

    const pricing = await loadPricingContext(caller.uid, new Date(), reader);
    const priced = await priceLines(lines, pricing, isTaxed(settings), reader);
    const kilometres = await deliveryDistanceKm(address, settings, maps);
    const quote = calculateQuote(priced, address.pincode, settings, kilometres);
    const notInRegion = await findProductsNotInRegion(lines, { address, chosenRegion: regionId }, reader);
    const quoteId = await saveQuote({ uid: caller.uid, option, kilometres, quote }, address, store);
    return { ...quote, notInRegion, quoteId };
  },
});
