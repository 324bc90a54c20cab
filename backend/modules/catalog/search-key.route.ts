import { Hono } from 'hono';
import { endpoints, type SearchKey } from '#domain/cloud/protocol';
import type { BackendContext } from '#backend/context';
import { authenticate } from '#backend/services/auth/authenticate';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';

/** The user that a search key was issued to. `uid` is empty for a guest. */
export interface SearchKeyClaims {
  uid: string;
}

/** The app caches a key for a day, so the key must stay valid for longer than that. */
const SEARCH_KEY_TTL_MS = 48 * 60 * 60_000;

/** Issues a search key, also to guests. The only function that the app calls over HTTP instead of the WebSocket. */
export const getSearchKey = (backend: BackendContext) =>
  new Hono<HttpEnv>().get(`${endpoints.searchKey}*`, async c => {
    const { uid } = await authenticate(c.req.header('Authorization'), backend);
    const key = backend.tokens.sign('search', { uid } satisfies SearchKeyClaims, SEARCH_KEY_TTL_MS);
    return sendJson(c, { key } satisfies SearchKey);
  });
