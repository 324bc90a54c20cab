import type { CartItem } from '../cart/cart-item.ts';
import { isOpenOrder, type OrderStatus } from '../order/order-status.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import { offersPartialPayment } from './payment-terms.ts';

type CashSettings = Required<Pick<PaymentInfo, 'isCod' | 'codPercentage'>>;

/** An order that has not been placed yet has no status. */
interface OrderToPay<Field extends keyof CartItem> {
  status?: OrderStatus;
  products: readonly Pick<CartItem, Field>[];
}

/** Whether somebody still comes to the customer, or the customer to the store, and can take the cash. */
const isHandedOverLater = ({ status }: Pick<OrderToPay<never>, 'status'>): boolean =>
  !status || isOpenOrder({ status });

/** Whether one part can be paid online and the rest in cash. A membership alone is not delivered. */
export const canPayInParts = (
  order: OrderToPay<'orderType'>,
  settings: Pick<CashSettings, 'codPercentage'>,
): boolean =>
  offersPartialPayment(settings) &&
  isHandedOverLater(order) &&
  order.products.some(({ orderType }) => orderType !== 'membership');

/**
 * Whether the shop takes the whole price of an order or a subscription in cash on delivery. A shop that takes partial
 * payments never does.
 */
const takesCash = (settings: CashSettings): boolean => settings.isCod && !offersPartialPayment(settings);

/** Whether this order can be paid in cash on delivery. */
export const canPayCash = (
  order: OrderToPay<'orderType' | 'isCod'>,
  settings: CashSettings,
  couponAllowsCash: boolean,
): boolean =>
  takesCash(settings) &&
  couponAllowsCash &&
  isHandedOverLater(order) &&
  order.products.every(({ orderType, isCod }) => orderType !== 'membership' && isCod !== false);
