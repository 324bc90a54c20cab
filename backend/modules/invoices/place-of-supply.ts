import { isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import { states } from '../settings/states.ts';

export type State = Pick<Address, 'state' | 'stateCode'>;

interface Shop {
  store: Pick<StoreSettings, 'storeAddress'>;
  payment: Pick<PaymentInfo, 'gstNo'>;
}

/** Returns where an Indian business is registered: its GST number begins with the code of its state. */
export function stateOfBusiness(gstNo = '', address: Partial<State> = {}): State | undefined {
  const registered = states.find(({ code }) => gstNo.trim().startsWith(code));
  if (registered) return { state: registered.state, stateCode: registered.code };
  return toState(address);
}

/** Undefined if the address names none. */
export const toState = ({ state = '', stateCode }: Partial<State>): State | undefined =>
  stateCode ? { state, stateCode } : undefined;

export const stateOfShop = ({ store, payment }: Shop): State | undefined =>
  stateOfBusiness(payment.gstNo, store.storeAddress);

/** The state whose GST an order is taxed with: that of a registered customer, or the one in which the customer gets the goods. */
export function placeOfSupply(
  order: Pick<Order, 'address' | 'billingAddress' | 'customerGstNo' | 'storePickupObj'>,
  shop: Shop,
): State | undefined {
  if (!order.customerGstNo && isStorePickup(order)) return stateOfShop(shop);
  return toState(order.customerGstNo ? order.billingAddress : order.address);
}
