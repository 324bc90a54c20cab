import { z } from 'zod';
import { isSignedIn } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';

/** Returns a push token for a browser, so that its notifications can be seen in the outbox. Null in a live shop. */
export const getSandboxToken = callable({
  name: 'push-getSandboxToken',
  allow: isSignedIn,
  input: z.undefined(),
  run: async (_, { caller, backend }) => (backend.pushesToOutbox ? `browser:${caller.uid}` : null),
});
