import { expect, it } from 'vitest';
import type { OrderPayment } from './order.ts';
import { finalAmount } from './order-balance.ts';

const unpaid: OrderPayment = { completed: false, mode: null, details: null };

it.each<[string, OrderPayment, number]>([
  ['leaves the whole total after a failed payment', { ...unpaid, status: 'failed' }, 500],
  ['deducts what the wallet has paid of a cash order', { ...unpaid, mode: 'cash' }, 420],
])('finalAmount %s', (_, payment, amount) => {
  const order = { totalAmountToPaid: 500, walletAmount: 50, cashbackAmount: 30, payment };
  expect(finalAmount(order)).toBe(amount);
});
