import { z } from 'zod';
import { allowAnyone, callable } from '../callable.ts';

/** Tells the app what to offer. It cannot tell by itself, because the accounts are known only to the server. */
export const getConnectedServices = callable({
  name: 'settings-getConnectedServices',
  allow: allowAnyone,
  input: z.undefined(),
  run: async (_, { backend }) => backend.connectedServices,
});
