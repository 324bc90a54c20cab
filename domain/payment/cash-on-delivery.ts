import type { Order } from '../order/order.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import { offersPartialPayment } from './payment-terms.ts';

/**
 * Whether the shop takes the whole price of an order or a subscription in cash on delivery. A shop that takes partial
 * payments never does.
 */
export const takesCash = (settings: PaymentInfo | undefined): boolean =>
  settings !== undefined && settings.isCod !== false && !offersPartialPayment(settings);

/** Whether this order can be paid in cash on delivery. */
export const canPayCash = (
  { products }: Pick<Order, 'products'>,
  settings: PaymentInfo | undefined,
  couponAllowsCash: boolean,
): boolean =>
  takesCash(settings) &&
  couponAllowsCash &&
  products.every(({ orderType, isCod }) => orderType !== 'membership' && isCod !== false);
