import { buyerOf, type Buyer } from '#domain/pricing/buyer';
import { builtInEnvironment, withShopsSettings, type EnvironmentConfig } from '#domain/config/environment';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { ShopTerms } from '#domain/pricing/quote-for';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { User } from '#domain/user/user';
import type { Store } from '../documents/store.ts';
import type { Transaction } from '../documents/transaction.ts';

/** Functions price before the order, its rule within the order's own transaction. */
export type Reader = Pick<Store | Transaction, 'read'>;

/** Whole records: an order hangs on more of them than its price does. */
export interface OrderTerms extends ShopTerms {
  payment: PaymentInfo;
  store: Partial<StoreSettings>;
}

/** What every order hangs on. */
export const settingsOfOrders = [
  'settings/environment',
  'settings/store',
  'payment/info',
  'features/delivery',
];

/** Without an option: by the shop's ordinary delivery. */
export async function readTerms(from: Reader, option?: string): Promise<OrderTerms> {
  const delivery = option ? `features/delivery/custom/${option}` : 'features/delivery';
  return {
    payment: (await from.read<PaymentInfo>('payment/info')) ?? {},
    store: (await from.read<StoreSettings>('settings/store')) ?? {},
    delivery: (await from.read<DeliverySettings>(delivery)) ?? {},
  };
}

export async function readBuyer(uid: string, at: Date, from: Reader): Promise<Buyer> {
  const settings = await from.read<Partial<EnvironmentConfig>>('settings/environment');
  const user = await from.read<User>(`users/${uid}`);
  return buyerOf({ uid, subRole: user?.subRole }, withShopsSettings(builtInEnvironment, settings ?? {}), at);
}
