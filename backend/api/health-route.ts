import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Hono } from 'hono';
import { assertWritable } from '#backend/engine/database/assert-writable';
import type { Database } from '#backend/engine/database/database';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';

const TIMEOUT_MS = 5000;
/** Anyone can send this request, so its result is reused for a moment. */
const REUSE_MS = 1000;

/** Where monitors look by default. The app's page, which answers every other path, would tell them that all is well. */
const OTHER_MONITOR_PATHS = ['/healthz', '/livez', '/readyz', '/metrics'];

interface HealthOptions {
  database: Pick<Database, 'transaction'>;
  /** The folder of the built app. */
  appFolder: string;
  timeoutMs?: number;
}

/**
 * GET /health responds with 200 if the database can write and answers in time, and there is an app to serve. Otherwise
 * with 503.
 */
export function healthRoute({ database, appFolder, timeoutMs = TIMEOUT_MS }: HealthOptions): Hono<HttpEnv> {
  // Concurrent requests share one check, so that they do not pile up in front of a slow database.
  let check: Promise<boolean> | undefined;
  const startCheck = () =>
    Promise.all([assertWritable(database), access(join(appFolder, 'index.html'))])
      .then(
        () => true,
        () => false,
      )
      .finally(() => setTimeout(() => (check = undefined), REUSE_MS).unref());
  return new Hono<HttpEnv>()
    .get('/health', async c => {
      const isHealthy = await Promise.race([
        (check ??= startCheck()),
        sleep(timeoutMs, false, { ref: false }),
      ]);
      return isHealthy ? sendJson(c, { status: 'ok' }) : sendJson(c, { status: 'unavailable' }, 503);
    })
    .on('GET', OTHER_MONITOR_PATHS, c => c.text('Use /health\n', 404));
}
