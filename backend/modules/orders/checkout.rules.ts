import { isSignedIn, type Caller } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** Read access to settings that checkout needs and guests do not. */
export const signedInRead = {
  view: (caller: Caller) => isSignedIn(caller) || undefined,
} satisfies Rules<object>;

/** settings/freeProductsLimit/limits/{id}/usage/{orderDocId}: users see only their own uses of a free-product offer. */
export const freeProductUsesRules = {
  view: caller => (isSignedIn(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
} satisfies Rules<{ userId: string }, string>;
