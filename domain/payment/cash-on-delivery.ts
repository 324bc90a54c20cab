import type { Order } from '../order/order.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import { offersPartialPayment } from './payment-terms.ts';

type CashSettings = Required<Pick<PaymentInfo, 'isCod' | 'codPercentage'>>;

/**
 * Whether the shop takes the whole price of an order or a subscription in cash on delivery. A shop that takes partial
 * payments never does.
 */
export const takesCash = (settings: CashSettings): boolean =>
  settings.isCod && !offersPartialPayment(settings);

/** Whether this order can be paid in cash on delivery. */
export const canPayCash = (
  { products }: Pick<Order, 'products'>,
  settings: CashSettings,
  couponAllowsCash: boolean,
): boolean =>
  takesCash(settings) &&
  couponAllowsCash &&
  products.every(({ orderType, isCod }) => orderType !== 'membership' && isCod !== false);
