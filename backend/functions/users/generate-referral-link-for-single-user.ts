import { Refused } from '#domain/cloud/refused';
import type { User } from '#domain/user/user';
import { isSignedIn } from '../../documents/caller.ts';
import { callable } from '../callable.ts';

/** The link with which a person invites friends. The app reads the person out of its end, slash included. */
export const generateReferralLinkForSingleUser = callable(
  'users-generateReferralLinkForSingleUser',
  isSignedIn,
  async (uid, { caller, backend: { store, address } }) => {
    if (uid !== caller.uid) throw new Refused('denied', 'A link is made for oneself');
    const referralLink = await store.transaction(async tx => {
      const kept = (await tx.read<User>(`users/${uid}`))?.referralLink;
      const link = kept ?? `${address}/invite/${uid}/`;
      await tx.update(`users/${uid}`, { referralLink: link });
      return link;
    });
    return { status: true, referralLink };
  },
);
