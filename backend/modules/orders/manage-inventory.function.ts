import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { canSupply } from '#domain/product/stock';
import { isShopper } from '#backend/engine/access/caller';
import { requiredStock } from './reservations.ts';
import { getStock } from './update-reservations.ts';
import { parseCartItems } from './checkout/parse-cart-items.ts';
import { record } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Whether all that somebody is about to pay for is there. It takes nothing: every attempt to pay asks. */
export const manageInventory = callable(
  'orders-manageInventory',
  isShopper,
  async (argument, { caller, backend: { store } }) => {
    const wanted = requiredStock(parseCartItems(record(argument)['products']));
    const products = await store.readAll(wanted.map(({ product }) => product));
    const own = await store.list<Order>('orders', {
      where: [
        ['userId', '==', caller.uid],
        ['status', 'in', ['Pending', 'Confirmed', 'Dispatched']],
      ],
    });
    const isThere = wanted.every(({ product: path, pack, units }, place) => {
      const product = products[place] as Product | undefined;
      // What lies ready for an order that is not paid yet is there for whoever pays it.
      const ready = own
        .filter(({ payment }) => !payment.completed)
        .flatMap(({ ledger }) => ledger?.stock ?? [])
        .filter(held => held.product === path && held.pack === pack)
        .reduce((sum, held) => sum + held.units, 0);
      return (
        product !== undefined &&
        (units <= ready || canSupply(getStock(product, pack), product.stopWhenNoQty, units - ready))
      );
    });
    return { status: isThere };
  },
);
