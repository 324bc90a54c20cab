import { expect, it } from 'vitest';
import type { Order } from './order.ts';
import { resoldUnits } from './resold-units.ts';

const eggs = { price: 120, quantity: 2, pack: { variantType: 'pieces', weight: '12', price: 60 } };
const order = {
  status: 'Delivered',
  payment: { completed: true },
  products: [{ price: 100, quantity: 4 }],
  ledger: { paid: { online: 400 } },
};

it.each<[what: string, change: object, units: number[]]>([
  ['everything that was supplied', {}, [4]],
  ['no unavailable items', { unavailable: { 0: 1 } }, [3]],
  ['the pieces that staff have changed, as packs', { products: [{ ...eggs, totalPieces: 18 }] }, [1.5]],
  ['no returned items', { returned: { 0: 1 } }, [3]],
  ['nothing of a cancelled order', { status: 'Cancelled' }, [0]],
])('counts %s', (_, change, units) => {
  expect(resoldUnits({ ...order, ...change } as unknown as Order)).toEqual(units);
});
