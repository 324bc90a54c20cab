import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { hasPermission, isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { canTakeSide } from './order-messages.rules.ts';
import { clearUnreadOrderMessages } from './unread-order-messages.ts';

/** Reports that one side has the thread about an order on screen, and has read its messages. */
export const markOrderMessagesRead = callable({
  name: 'chat-markOrderMessagesRead',
  allow: caller => isShopper(caller) || hasPermission(caller, 'admin-orders'),
  input: z.object({ orderDocId: idSchema, side: z.enum(['user', 'admin']) }),
  run: ({ orderDocId, side }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await tx.read(`orders/${orderDocId}`);
      if (!order || !canTakeSide(caller, side, order.userId))
        throw new ApiError('not-found', 'Order not found');
      await clearUnreadOrderMessages(order, side, tx);
    }),
});
