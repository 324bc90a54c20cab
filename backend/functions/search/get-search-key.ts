import { addresses } from '#domain/cloud/protocol';
import type { Backend } from '../../backend.ts';
import { callerFrom } from '../../identity/caller-from.ts';
import { json, type Route } from '../../web/route.ts';

/** Of whom the key is; empty: of a guest. */
export interface SearchKey {
  uid: string;
}

/** The app keeps a key for a day, so it must outlive that. */
const twoDays = 48 * 60 * 60_000;

/** The one function that the app asks for over plain HTTPS; guests get a key too. */
export const getSearchKey = (backend: Backend): Route => ({
  method: 'GET',
  path: addresses.searchKey,
  answer: async ({ headers }) => {
    const { uid } = await callerFrom(headers.authorization, backend);
    return json({ key: backend.tokens.issue('search', { uid } satisfies SearchKey, twoDays) });
  },
});
