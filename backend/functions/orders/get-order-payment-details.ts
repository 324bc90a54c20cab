import { Refused } from '#domain/cloud/refused';
import { anybody, callable } from '../callable.ts';

export const getOrderPaymentDetails = callable('orders-getOrderPaymentDetails', anybody, async order => {
  // Every app asks at its start, with nothing in hand.
  if (order === undefined || order === null) return {};
  throw new Refused('unavailable', 'Orders cannot be priced yet');
});
