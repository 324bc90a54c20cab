import type { Order } from '../order/order.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import { offersPartialPayment } from './payment-terms.ts';

/** Whether the whole order can be paid in cash on delivery. A shop that takes partial payments never allows this. */
export const canPayCash = (
  { products }: Pick<Order, 'products'>,
  settings: PaymentInfo | undefined,
  couponAllowsCash: boolean,
): boolean =>
  settings !== undefined &&
  settings.isCod !== false &&
  !offersPartialPayment(settings) &&
  couponAllowsCash &&
  products.every(({ orderType, isCod }) => orderType !== 'membership' && isCod !== false);
