import { setTimeout as sleep } from 'node:timers/promises';
import { Hono } from 'hono';
import type { Database } from '#backend/engine/database/database';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';

const TIMEOUT_MS = 5000;

/** GET /health responds with 200 if the database answers in time, and with 503 otherwise. */
export function healthRoute(database: Pick<Database, 'query'>, timeoutMs = TIMEOUT_MS): Hono<HttpEnv> {
  // Concurrent requests share one query, so that they do not pile up in front of a slow database.
  let check: Promise<boolean> | undefined;
  return new Hono<HttpEnv>().get('/health', async c => {
    check ??= database
      .query('select 1')
      .then(
        () => true,
        () => false,
      )
      .finally(() => (check = undefined));
    const isHealthy = await Promise.race([check, sleep(timeoutMs, false, { ref: false })]);
    return isHealthy ? sendJson(c, { status: 'ok' }) : sendJson(c, { status: 'unavailable' }, 503);
  });
}
