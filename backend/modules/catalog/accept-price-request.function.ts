import { hasPermission } from '#backend/engine/access/caller';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Makes prices visible to the user who asked. The argument is the request's id, which is the user's. */
export const acceptPriceRequest = callable({
  name: 'products-acceptPriceRequest',
  allow: caller => hasPermission(caller, 'price-requests'),
  input: idSchema,
  run: (uid, { backend: { store } }) =>
    store.transaction(async (tx): Promise<{ status: 'accepted' | 'not_found' }> => {
      const [request, user] = [`priceRequests/${uid}`, `users/${uid}`] as const;
      if (!(await tx.read(request)) || !(await tx.read(user))) return { status: 'not_found' };
      await tx.update(request, { active: true });
      await tx.update(user, { showPrices: true });
      return { status: 'accepted' };
    }),
});
