import { productPathOf } from '#domain/cart/product-path';
import { ApiError } from '#domain/cloud/api-error';
import type { CustomDeliveryOption } from '#domain/delivery/delivery-settings';
import { isOptionAvailable } from '#domain/delivery/delivery-options';
import type { OrderQuote } from '#domain/order/order-quote';
import { isTaxed, calculateQuote } from '#domain/pricing/calculate-quote';
import type { Address } from '#domain/user/address';
import { priceLines } from './checkout/price-lines.ts';
import { saveQuote, quoteFingerprint } from './checkout/quotes.ts';
import { deliveryDistanceKm } from './checkout/delivery-distance.ts';
import { loadPricingContext, loadOrderSettings, orderSettingsPaths } from './checkout/order-settings.ts';
import { record, text } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';
import { isShopper } from '#backend/engine/access/caller';
import { parseCartItems } from './checkout/parse-cart-items.ts';

/** What the order of these lines costs at this address, with fresh prices, tax and delivery. */
export const getOrderPaymentDetails = callable(
  'orders-getOrderPaymentDetails',
  allowAnyone,
  async (argument, { caller, backend: { store, places } }): Promise<OrderQuote | object> => {
    // Every app asks at its start, with nothing in hand.
    if (argument === undefined || argument === null) return {};
    if (!isShopper(caller)) throw new ApiError('denied', 'Only shoppers order');

    const { address, products, customDeliverySettings } = record(argument);
    const home = record(address) as unknown as Address;
    const lines = parseCartItems(products).filter(({ orderType }) => orderType !== 'free');
    const option = optionFrom(customDeliverySettings);
    const productPaths = lines.filter(({ productId }) => productId).map(productPathOf);
    const reader = await store.prefetch([`users/${caller.uid}`, ...orderSettingsPaths, ...productPaths]);
    const terms = await loadOrderSettings(reader, option);
    if (option && !isOptionAvailable(home, terms.delivery as CustomDeliveryOption))
      throw new ApiError('invalid', `${option} is not offered at this address`);

    const buyer = await loadPricingContext(caller.uid, new Date(), reader);
    const priced = await priceLines(lines, buyer, isTaxed(terms), reader);
    const kilometres = await deliveryDistanceKm(home, terms, places);
    const quote = calculateQuote(priced, text(home.pincode), terms, kilometres);
    const quoteId = await saveQuote(
      { uid: caller.uid, subject: quoteFingerprint(lines, home), option, kilometres, quote },
      store,
    );
    return { ...quote, quoteId };
  },
);

/** Only which one it is counts; its terms are read afresh. */
function optionFrom(settings: unknown): string | undefined {
  if (settings === undefined || settings === null) return undefined;
  const id = text(record(settings)['id'] ?? 'standard');
  if (id.includes('/')) throw new ApiError('invalid', 'There is no such way of delivery');
  return id === 'standard' ? undefined : id;
}
