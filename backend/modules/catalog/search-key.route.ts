import { endpoints } from '#domain/cloud/protocol';
import type { BackendContext } from '#backend/context';
import { authenticate } from '#backend/services/auth/authenticate';
import { json, type Route } from '#backend/http/route';

/** Of whom the key is; empty: of a guest. */
export interface SearchKeyClaims {
  uid: string;
}

/** The app keeps a key for a day, so it must outlive that. */
const twoDays = 48 * 60 * 60_000;

/** The one function that the app asks for over plain HTTPS; guests get a key too. */
export const getSearchKey = (backend: BackendContext): Route => ({
  method: 'GET',
  path: endpoints.searchKey,
  handle: async ({ headers }) => {
    const { uid } = await authenticate(headers.authorization, backend);
    return json({ key: backend.tokens.sign('search', { uid } satisfies SearchKeyClaims, twoDays) });
  },
});
