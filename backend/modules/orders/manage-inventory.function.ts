import { z } from 'zod';
import type { Product } from '#domain/product/product';
import { canSupply } from '#domain/product/stock';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../arguments.ts';
import { requiredStock } from './reservations.ts';
import { findUnits, getStock } from './update-reservations.ts';
import { cartItemsSchema } from './checkout/cart-items.schema.ts';
import { callable } from '../callable.ts';
import { readOwnOrder } from './read-own-order.ts';

/**
 * Checks that the items are in stock, including what the order that is to be paid has reserved already. Reserves nothing,
 * because the app calls it before every payment attempt.
 */
export const manageInventory = callable({
  name: 'orders-manageInventory',
  allow: isShopper,
  input: z.object({ products: cartItemsSchema, orderId: idSchema.optional() }),
  run: async ({ products: cartItems, orderId: orderDocId }, { caller, backend: { store } }) => {
    const required = requiredStock(cartItems);
    const products = await store.readAll(required.map(({ product }) => product));
    const order = orderDocId && (await readOwnOrder(orderDocId, caller.uid, store));
    const reservations = (order && order.ledger?.stock) || [];
    const isAvailable = required.every(({ product: path, pack, units }, index) => {
      const product = products[index] as Product | undefined;
      const reserved = findUnits(reservations, { product: path, pack });
      return (
        product !== undefined &&
        (units <= reserved || canSupply(getStock(product, pack), product.stopWhenNoQty, units - reserved))
      );
    });
    return { status: isAvailable };
  },
});
