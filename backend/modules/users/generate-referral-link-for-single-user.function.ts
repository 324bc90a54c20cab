import { ApiError } from '#domain/cloud/api-error';
import type { User } from '#domain/user/user';
import { isSignedIn } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';

/** The link with which a person invites friends. The app reads the person out of its end, slash included. */
export const generateReferralLinkForSingleUser = callable(
  'users-generateReferralLinkForSingleUser',
  isSignedIn,
  async (uid, { caller, backend: { store, publicUrl: address } }) => {
    if (uid !== caller.uid) throw new ApiError('denied', 'A link is made for oneself');
    const referralLink = await store.transaction(async tx => {
      const kept = (await tx.read<User>(`users/${uid}`))?.referralLink;
      const link = kept ?? `${address}/invite/${uid}/`;
      await tx.update(`users/${uid}`, { referralLink: link });
      return link;
    });
    return { status: true, referralLink };
  },
);
