import { z } from 'zod';
import { openStatuses } from '#domain/order/order-status';
import type { Product } from '#domain/product/product';
import { canSupply } from '#domain/product/stock';
import { isShopper } from '#backend/engine/access/caller';
import { requiredStock } from './reservations.ts';
import { getStock } from './update-reservations.ts';
import { cartItemsSchema } from './checkout/cart-items.schema.ts';
import { callable } from '../callable.ts';

/** Checks that the items are in stock. Reserves nothing, because the app calls it before every payment attempt. */
export const manageInventory = callable({
  name: 'orders-manageInventory',
  allow: isShopper,
  input: z.object({ products: cartItemsSchema }),
  run: async ({ products: cartItems }, { caller, backend: { store } }) => {
    const required = requiredStock(cartItems);
    const products = await store.readAll(required.map(({ product }) => product));
    const openOrders = await store.list('orders', {
      where: [
        ['userId', '==', caller.uid],
        ['status', 'in', openStatuses],
      ],
    });
    const isAvailable = required.every(({ product: path, pack, units }, index) => {
      const product = products[index] as Product | undefined;
      // Units reserved by the caller's unpaid orders count as available to the caller.
      const reserved = openOrders
        .filter(({ payment }) => !payment.completed)
        .flatMap(({ ledger }) => ledger?.stock ?? [])
        .filter(reservation => reservation.product === path && reservation.pack === pack)
        .reduce((sum, reservation) => sum + reservation.units, 0);
      return (
        product !== undefined &&
        (units <= reserved || canSupply(getStock(product, pack), product.stopWhenNoQty, units - reserved))
      );
    });
    return { status: isAvailable };
  },
});
