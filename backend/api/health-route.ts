import { setTimeout as sleep } from 'node:timers/promises';
import { Hono } from 'hono';
import { assertWritable } from '#backend/engine/database/assert-writable';
import type { Database } from '#backend/engine/database/database';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';

const TIMEOUT_MS = 5000;
/** Anyone can send this request, so its result is reused for a moment. */
const REUSE_MS = 1000;

/** GET /health responds with 200 if the database can write and answers in time, and with 503 otherwise. */
export function healthRoute(database: Pick<Database, 'transaction'>, timeoutMs = TIMEOUT_MS): Hono<HttpEnv> {
  // Concurrent requests share one check, so that they do not pile up in front of a slow database.
  let check: Promise<boolean> | undefined;
  const startCheck = () =>
    assertWritable(database)
      .then(
        () => true,
        () => false,
      )
      .finally(() => setTimeout(() => (check = undefined), REUSE_MS).unref());
  return new Hono<HttpEnv>().get('/health', async c => {
    const isHealthy = await Promise.race([(check ??= startCheck()), sleep(timeoutMs, false, { ref: false })]);
    return isHealthy ? sendJson(c, { status: 'ok' }) : sendJson(c, { status: 'unavailable' }, 503);
  });
}
