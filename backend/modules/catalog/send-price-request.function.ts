import { ApiError } from '#domain/cloud/api-error';
import type { PriceRequest } from '#domain/price-request/price-request';
import { defaultPicture, type User } from '#domain/user/user';
import { isAdmin, isSignedIn } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';

/** Asks the shop's people to show its prices to the caller. Once is enough. */
export const sendPriceRequest = callable(
  'products-sendPriceRequest',
  caller => isSignedIn(caller) && !isAdmin(caller),
  async (uid, { caller, backend: { store } }): Promise<{ status: 'sent' | 'already_sent' }> => {
    if (uid !== caller.uid) throw new ApiError('denied', 'Everybody asks for themselves');
    return store.transaction(async tx => {
      if (await tx.read(`priceRequests/${uid}`)) return { status: 'already_sent' };
      const { name = '', phoneNo = '', dP = defaultPicture } = (await tx.read<User>(`users/${uid}`)) ?? {};
      const request: PriceRequest = { name, phoneNo, profilePic: dP, active: false, createdOn: tx.now };
      await tx.set(`priceRequests/${uid}`, request);
      return { status: 'sent' };
    });
  },
);
