import { z } from 'zod';
import { canPayCash } from '#domain/payment/cash-on-delivery';
import { readSettings } from '#domain/settings/read-settings';
import { isShopper } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';
import { countOrder } from '../orders/checkout/accept-order.ts';
import { rejectPayment } from '../payments/reject-payment.ts';
import { priceSubscription, requestIdSchema, subscriptionRequestSchema } from './direct-checkout.ts';
import { directSubscriptionId, startSubscription } from './start-subscription.ts';

/** Starts a subscription whose deliveries are paid in cash. A call with the same `requestId` starts no second one. */
export const subscribeWithCash = callable({
  name: 'subscriptions-payWithCash',
  allow: isShopper,
  input: z.object({ requestId: requestIdSchema, plan: subscriptionRequestSchema }),
  run: ({ requestId, plan }, { caller: { uid }, backend: { store } }) =>
    store.transaction(async tx => {
      const id = directSubscriptionId(uid, requestId);
      if (await tx.read(`subscriptions/${id}`)) return { subscriptionId: id };
      const subscription = await priceSubscription(plan, uid, tx);
      if (!canPayCash({ products: [subscription.line] }, await readSettings(tx, 'payment/info'), true))
        rejectPayment('mode-not-offered');
      await countOrder(uid, tx);
      const payment = { completed: false, mode: 'cash', details: null } as const;
      await startSubscription(id, { ...subscription, payment }, tx);
      return { subscriptionId: id };
    }),
});
