import { ApiError } from '#domain/cloud/api-error';
import type { PriceRequest } from '#domain/price-request/price-request';
import { defaultProfileImage } from '#domain/user/user';
import { isAdmin, isSignedIn } from '#backend/engine/access/caller';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { readContact } from '../users/read-contact.ts';

/** Asks staff to make prices visible to the caller. A repeated request changes nothing. */
export const sendPriceRequest = callable({
  name: 'products-sendPriceRequest',
  allow: caller => isSignedIn(caller) && !isAdmin(caller),
  input: textSchema,
  run: async (uid, { caller, backend: { store } }): Promise<{ status: 'sent' | 'already_sent' }> => {
    if (uid !== caller.uid) throw new ApiError('denied', 'Users can only request prices for themselves');
    return store.transaction(async tx => {
      if (await tx.read(`priceRequests/${uid}`)) return { status: 'already_sent' };
      const { dP = defaultProfileImage } = (await tx.read(`users/${uid}`)) ?? {};
      const request: PriceRequest = {
        ...(await readContact(uid, tx)),
        profilePic: dP,
        active: false,
        createdOn: tx.now,
      };
      await tx.set(`priceRequests/${uid}`, request);
      return { status: 'sent' };
    });
  },
});
