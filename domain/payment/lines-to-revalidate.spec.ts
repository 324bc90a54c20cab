import { expect, it } from 'vitest';
import type { OrderLine } from '../order/order-line.ts';
import type { Order } from '../order/order.ts';
import { linesToRevalidate } from './lines-to-revalidate.ts';

const products = ['tea', 'rice'].map(name => ({ name, quantity: 3 }) as OrderLine);

it.each<[string, Partial<Order>, string[]]>([
  ['a pending order', { unavailable: { 0: 0, 1: 0 } }, ['tea', 'rice']],
  ['an order with a partly unavailable line', { unavailable: { 0: 1 } }, ['rice']],
  ['an order that staff have confirmed', { status: 'Confirmed' }, []],
  ["a subscription's delivery", { orderType: 'subscription' }, []],
])('selects the lines of %s', (_, fields, expected) => {
  const lines = linesToRevalidate({ status: 'Pending', products, ...fields });
  expect(lines.map(({ name }) => name)).toEqual(expected);
});
