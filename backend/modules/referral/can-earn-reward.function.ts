import { z } from 'zod';
import { isSignedIn } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';
import { canEarnReward } from './reward-limit.ts';

/** Returns whether the caller's next friend earns them cashback. Users cannot read whom they were rewarded for. */
export const canEarnReferralReward = callable({
  name: 'referral-canEarnReward',
  allow: isSignedIn,
  input: z.undefined(),
  run: (_, { caller, backend: { store } }) => canEarnReward(caller.uid, store),
});
