import { z } from 'zod';
import { newestFirst } from '#domain/cloud/query';
import { isAdmin } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';

const MAX_ORDERS = 500;

/** Returns a user's latest orders, newest first. */
export const getUserOrders = callable({
  name: 'users-getUserOrders',
  allow: isAdmin,
  input: z.string().min(1).max(100),
  run: (uid, { backend: { store } }) =>
    store.list('orders', {
      where: [['userId', '==', uid]],
      ...newestFirst('createdAt'),
      limit: MAX_ORDERS,
    }),
});
