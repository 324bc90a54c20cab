import type { CartItem } from '../cart/cart-item.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import { offersPartialPayment } from './payment-terms.ts';

type CashSettings = Required<Pick<PaymentInfo, 'isCod' | 'codPercentage'>>;

/** Whether one part can be paid online and the rest in cash. A membership alone is not delivered. */
export const canPayInParts = (
  { products }: { products: readonly Pick<CartItem, 'orderType'>[] },
  settings: Pick<CashSettings, 'codPercentage'>,
): boolean => offersPartialPayment(settings) && products.some(({ orderType }) => orderType !== 'membership');

/**
 * Whether the shop takes the whole price of an order or a subscription in cash on delivery. A shop that takes partial
 * payments never does.
 */
const takesCash = (settings: CashSettings): boolean => settings.isCod && !offersPartialPayment(settings);

/** Whether this order can be paid in cash on delivery. */
export const canPayCash = (
  { products }: { products: readonly Pick<CartItem, 'orderType' | 'isCod'>[] },
  settings: CashSettings,
  couponAllowsCash: boolean,
): boolean =>
  takesCash(settings) &&
  couponAllowsCash &&
  products.every(({ orderType, isCod }) => orderType !== 'membership' && isCod !== false);
