import { expect, it } from 'vitest';
import type { Order } from './order.ts';
import { returnedUnits } from './returned-units.ts';

const tea = { price: 99.99, quantity: 3 };
const salt = { price: 20, quantity: 1 };
const membership = { price: 400, quantity: 1, orderType: 'membership', membershipSettings: {} };
const gift = { price: 0, quantity: 1, orderType: 'free' };

it.each<[what: string, products: object[], refund: number, returned: number[], paid?: number]>([
  ['the whole price', [tea, salt], 319.97, [3, 1]],
  ['nothing to the wallet', [tea, salt], 0, [3, 1]],
  ['the price of one unit', [tea], 99.99, [1]],
  ['less than the price of a unit', [tea], 99, [0]],
  ['a part of several products', [tea, salt], 20, [0, 0]],
  ['one unit, but not its free product', [tea, gift], 199.98, [2, 0]],
  ['all that was paid', [tea], 100, [3], 100],
  ['the goods, but not the membership', [tea, membership], 299.97, [3, 0], 699.97],
  ['a part of the goods, but not the membership', [tea, membership], 99.99, [1, 0], 699.97],
  ['the membership, but not the goods', [tea, membership], 400, [0, 0], 699.97],
])('tells what came back from a refund of %s', (_, products, onReturn, returned, online = 400) => {
  const ledger = { paid: { online }, returned: { online: onReturn }, refunded: { onReturn } };
  const order = {
    status: 'Returned',
    totalAmountToPaid: online,
    payment: { completed: true },
    products,
    ledger,
  };
  expect(returnedUnits(order as unknown as Order)).toEqual(returned);
});
