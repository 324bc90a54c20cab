import { isSignedIn, type Caller } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** What whoever orders has to know, and guests need not. */
export const signedInRead = {
  view: (caller: Caller) => isSignedIn(caller) || undefined,
} satisfies Rules<object>;

/** settings/freeProductsLimit/limits/{id}/usage/{orderId}: everybody's presents are their own matter. */
export const freeProductUsesRules = {
  view: caller => (isSignedIn(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
} satisfies Rules<{ userId: string }, string>;
