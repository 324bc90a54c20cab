import { ApiError } from '#domain/cloud/api-error';
import { isSignedIn } from '#backend/engine/access/caller';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

/**
 * Returns the caller's referral link. The app parses the user id from its end, trailing slash included. The link is
 * relative, and the app adds the address under which it reaches the shop: without `PUBLIC_URL` the server knows none.
 */
export const generateReferralLinkForSingleUser = callable({
  name: 'users-generateReferralLinkForSingleUser',
  allow: isSignedIn,
  input: textSchema,
  run: async (uid, { caller, backend: { store } }) => {
    if (uid !== caller.uid) throw new ApiError('denied', 'Users can only generate their own referral link');
    const referralLink = await store.transaction(async tx => {
      const existing = (await tx.read(`users/${uid}`))?.referralLink;
      const link = existing ?? `/invite/${uid}/`;
      await tx.update(`users/${uid}`, { referralLink: link });
      return link;
    });
    return { status: true, referralLink };
  },
});
