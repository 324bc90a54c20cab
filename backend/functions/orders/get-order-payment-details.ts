import { Refused } from '#domain/cloud/refused';
import type { CustomDeliveryOption } from '#domain/delivery/delivery-settings';
import { isOfferedTo } from '#domain/delivery/delivery-options';
import type { OrderQuote } from '#domain/order/order-quote';
import { isTaxed, quoteFor } from '#domain/pricing/quote-for';
import type { Address } from '#domain/user/address';
import { priceLines } from '../../orders/price-lines.ts';
import { keepQuote, subjectOf } from '../../orders/quotes.ts';
import { roadTo } from '../../orders/road-to.ts';
import { readBuyer, readTerms } from '../../orders/shop-terms.ts';
import { record, text } from '../arguments.ts';
import { anybody, callable } from '../callable.ts';
import { isShopper } from '../../documents/caller.ts';
import { linesFrom } from '../../orders/lines-from.ts';

/** What the order of these lines costs at this address, with fresh prices, tax and delivery. */
export const getOrderPaymentDetails = callable(
  'orders-getOrderPaymentDetails',
  anybody,
  async (argument, { caller, backend: { store, places } }): Promise<OrderQuote | object> => {
    // Every app asks at its start, with nothing in hand.
    if (argument === undefined || argument === null) return {};
    if (!isShopper(caller)) throw new Refused('denied', 'Only shoppers order');

    const { address, products, customDeliverySettings } = record(argument);
    const home = record(address) as unknown as Address;
    const lines = linesFrom(products).filter(({ orderType }) => orderType !== 'free');
    const option = optionFrom(customDeliverySettings);
    const terms = await readTerms(store, option);
    if (option && !isOfferedTo(home, terms.delivery as CustomDeliveryOption))
      throw new Refused('invalid', `${option} is not offered at this address`);

    const buyer = await readBuyer(caller.uid, new Date(), store);
    const priced = await priceLines(lines, buyer, isTaxed(terms), store);
    const kilometres = await roadTo(home, terms, places);
    const quote = quoteFor(priced, text(home.pincode), terms, kilometres);
    const quoteId = await keepQuote(
      { uid: caller.uid, subject: subjectOf(lines, home), option, kilometres, quote },
      store,
    );
    return { ...quote, quoteId };
  },
);

/** Only which one it is counts; its terms are read afresh. */
function optionFrom(settings: unknown): string | undefined {
  if (settings === undefined || settings === null) return undefined;
  const id = text(record(settings)['id'] ?? 'standard');
  if (id.includes('/')) throw new Refused('invalid', 'There is no such way of delivery');
  return id === 'standard' ? undefined : id;
}
