import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { acceptsReview, isLineReceived } from '#domain/order/review';
import { MAX_PUBLIC_NAME_LENGTH, MAX_REVIEW_LENGTH, type Rating } from '#domain/rating/rating';
import { isShopper } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { readOwnOrder } from '../orders/read-own-order.ts';

const reviewSchema = z.object({ rating: z.int().min(1).max(5), review: z.string().max(MAX_REVIEW_LENGTH) });

/** Options share the ratings of their base product. */
function isReceived(order: Order, index: number, productId: string): boolean {
  const line: OrderLine | undefined = order.products[index];
  return isLineReceived(order, index) && (line?.parentProductId || line?.productId) === productId;
}

async function hasReceived(uid: string, productId: string, store: DocumentStore): Promise<boolean> {
  const orders = await store.list('orders', {
    where: [
      ['userId', '==', uid],
      ['status', '==', 'Delivered'],
    ],
  });
  return orders.some(order => order.products.some((_, index) => isReceived(order, index, productId)));
}

/** Tells whether the caller has received a product, and whether they have rated it. */
export const checkProductBought = callable({
  name: 'ratings-checkProductBought',
  allow: isShopper,
  input: z.object({ productId: idSchema }),
  run: async ({ productId }, { caller: { uid }, backend: { store } }) => ({
    isBought: await hasReceived(uid, productId, store),
    isReviewed: (await store.read(`products/${productId}/ratings/${uid}`)) !== undefined,
  }),
});

/** Stores a product rating for approval, in place of an earlier one. With `line`, that order line gets the stars too. */
export const submitRating = callable({
  name: 'ratings-submitRating',
  allow: isShopper,
  input: reviewSchema.extend({
    productId: idSchema,
    userName: z.string().min(1).max(MAX_PUBLIC_NAME_LENGTH),
    line: z.object({ orderId: idSchema, index: z.int().min(0).max(1000) }).optional(),
  }),
  run: async ({ productId, line, ...review }, { caller, backend }) => {
    const { store } = backend;
    if (!(await backend.environment()).productRatings)
      throw new ApiError('conflict', 'Product ratings are not offered');
    const notReceived = new ApiError('denied', 'Only a product that was delivered can be rated');
    if (!line && !(await hasReceived(caller.uid, productId, store))) throw notReceived;
    await store.transaction(async tx => {
      if (line) {
        const order = await readOwnOrder(line.orderId, caller.uid, tx);
        if (!isReceived(order, line.index, productId)) throw notReceived;
        const rated = { ...order.products[line.index]!, rating: review.rating };
        await tx.update(`orders/${line.orderId}`, { products: order.products.with(line.index, rated) });
      }
      const rating: Rating = { ...review, status: 'pending', createdAt: tx.now, photos: [] };
      await tx.set(`products/${productId}/ratings/${caller.uid}`, rating);
    });
    return { success: true };
  },
});

/** Stores the customer's review of an order that was delivered, in place of an earlier one. */
export const submitOrderRating = callable({
  name: 'ratings-submitOrderRating',
  allow: isShopper,
  input: reviewSchema.extend({ orderId: idSchema }),
  run: ({ orderId: orderDocId, ...review }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      if (!acceptsReview(await readOwnOrder(orderDocId, caller.uid, tx)))
        throw new ApiError('conflict', 'The order has not been delivered');
      await tx.update(`orders/${orderDocId}`, { rating: { ...review, createdAt: tx.now, photos: [] } });
      return { success: true };
    }),
});
