import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import { builtInEnvironment, mergeEnvironment } from '#domain/config/environment';
import type { PricingSettings } from '#domain/pricing/calculate-quote';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** Callable functions read from the store; the order rule reads inside the order's transaction. */
export type Reader = Pick<DocumentStore | Transaction, 'read'>;

/** The full settings documents, because validating an order needs more fields than pricing does. */
export interface OrderSettings extends PricingSettings {
  payment: PaymentInfo;
  store: Partial<StoreSettings>;
}

/** The settings documents that every order reads, for prefetching. */
export const orderSettingsPaths = [
  'settings/environment',
  'settings/store',
  'payment/info',
  'features/delivery',
];

/** Loads the settings for a custom delivery option, or for standard delivery if none is given. */
export async function loadOrderSettings(reader: Reader, option?: string): Promise<OrderSettings> {
  const deliveryPath = option ? (`features/delivery/custom/${option}` as const) : 'features/delivery';
  // Standard delivery without settings serves every pincode, but an option that does not exist serves none.
  const defaultDelivery = option ? { isAllowAllPincodes: false } : {};
  return {
    payment: (await reader.read('payment/info')) ?? {},
    store: (await reader.read('settings/store')) ?? {},
    delivery: (await reader.read(deliveryPath)) ?? defaultDelivery,
  };
}

export async function loadPricingContext(uid: string, at: Date, reader: Reader): Promise<PricingContext> {
  const settings = await reader.read('settings/environment');
  const user = await reader.read(`users/${uid}`);
  return createPricingContext(
    { uid, subRole: user?.subRole },
    mergeEnvironment(builtInEnvironment, settings ?? {}),
    at,
  );
}
