import type { CartItem } from '#domain/cart/cart-item';
import { getProductPath } from '#domain/cart/product-path';
import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import type { PricingSettings } from '#domain/pricing/calculate-quote';
import { readDeliverySettings, readSettings, type Settings } from '#domain/settings/read-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** Callable functions read from the store; the order rule reads inside the order's transaction. */
export type Reader = Pick<DocumentStore | Transaction, 'read'>;

/** The full settings documents, because validating an order needs more fields than pricing does. */
export interface OrderSettings extends PricingSettings {
  payment: Settings<'payment/info'>;
  store: Settings<'settings/store'>;
}

/** The documents that decide about the price of a customer's lines, for prefetching. */
export const pricingPaths = (uid: string, lines: readonly CartItem[]): string[] => [
  `users/${uid}`,
  'settings/environment',
  'settings/store',
  'payment/info',
  'features/delivery',
  'features/multiRegion',
  ...lines.filter(({ productId }) => productId).map(getProductPath),
];

/** Loads the settings for a custom delivery option, or for standard delivery if none is given. */
export async function loadOrderSettings(reader: Reader, option?: string): Promise<OrderSettings> {
  return {
    payment: await readSettings(reader, 'payment/info'),
    store: await readSettings(reader, 'settings/store'),
    delivery: await readDeliverySettings(reader, option),
  };
}

export async function loadPricingContext(uid: string, at: Date, reader: Reader): Promise<PricingContext> {
  const environment = await readSettings(reader, 'settings/environment');
  const user = await reader.read(`users/${uid}`);
  return createPricingContext({ uid, subRole: user?.subRole }, environment, at);
}
