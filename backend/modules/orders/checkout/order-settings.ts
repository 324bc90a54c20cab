import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import { builtInEnvironment, mergeEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { PricingSettings } from '#domain/pricing/calculate-quote';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { User } from '#domain/user/user';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** Functions price before the order, its rule within the order's own transaction. */
export type Reader = Pick<DocumentStore | Transaction, 'read'>;

/** Whole records: an order hangs on more of them than its price does. */
export interface OrderSettings extends PricingSettings {
  payment: PaymentInfo;
  store: Partial<StoreSettings>;
}

/** What every order hangs on. */
export const orderSettingsPaths = [
  'settings/environment',
  'settings/store',
  'payment/info',
  'features/delivery',
];

/** Without an option: by the shop's ordinary delivery. */
export async function loadOrderSettings(from: Reader, option?: string): Promise<OrderSettings> {
  const delivery = option ? `features/delivery/custom/${option}` : 'features/delivery';
  return {
    payment: (await from.read<PaymentInfo>('payment/info')) ?? {},
    store: (await from.read<StoreSettings>('settings/store')) ?? {},
    delivery: (await from.read<DeliverySettings>(delivery)) ?? {},
  };
}

export async function loadPricingContext(uid: string, at: Date, from: Reader): Promise<PricingContext> {
  const settings = await from.read<Partial<EnvironmentConfig>>('settings/environment');
  const user = await from.read<User>(`users/${uid}`);
  return createPricingContext(
    { uid, subRole: user?.subRole },
    mergeEnvironment(builtInEnvironment, settings ?? {}),
    at,
  );
}
