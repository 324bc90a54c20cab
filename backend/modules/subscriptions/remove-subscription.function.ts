import { z } from 'zod';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { endSubscription } from './end-subscription.ts';
import { managesSubscriptions } from './subscriptions.rules.ts';

/** Removes a subscription. One that is missing counts as removed, and so does another customer's, which stays as it is. */
export const removeSubscription = callable({
  name: 'subscriptions-remove',
  allow: caller => isShopper(caller) || managesSubscriptions(caller),
  input: z.object({ id: idSchema }),
  run: ({ id }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const subscription = await tx.read(`subscriptions/${id}`);
      if (managesSubscriptions(caller) || subscription?.userId === caller.uid) await endSubscription(id, tx);
      return { success: true };
    }),
});
