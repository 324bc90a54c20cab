import { createServer, type Server } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { getRequestListener } from '@hono/node-server';
import { Hono, type Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { toApiError } from '#backend/lib/to-api-error';
import { runForClient, type Client } from '#backend/lib/current-client';
import { FairQueue } from '#backend/lib/fair-queue';
import { requestTurn } from '#backend/lib/request-turns';
import { getClientIp, toHousehold } from './client-ip.ts';
import { nativeAppCors, securityHeaders } from './headers.ts';
import { decodePath, type HttpEnv } from './request.ts';
import { sendJson } from './response.ts';

const HTTP_STATUS: Record<ErrorCode, ContentfulStatusCode> = {
  denied: 403,
  'not-found': 404,
  conflict: 409,
  invalid: 400,
  'too-large': 413,
  'too-many': 429,
  'signed-out': 401,
  disabled: 403,
  unavailable: 503,
  internal: 500,
};

/**
 * The requests of one address take turns, as those over the WebSocket do, so that a flood of them does not delay others.
 * A page loads a hundred files at once.
 */
const runningRequests = new FairQueue({ perAccount: 20 });
/** A request keeps its place for at least this long, which limits an address to 800 a second. */
const REQUEST_INTERVAL_MS = 25;
/** ... and until its response has been sent, unless the client is slow. This bounds what is in memory at once. */
const MAX_REQUEST_TURN_MS = 1000;

/** Creates the HTTP server. Routes are matched in the given order; they reject a request by throwing an ApiError. */
export function createHttpServer(routes: readonly Hono<HttpEnv>[], { behindProxy = false } = {}): Server {
  const app = new Hono<HttpEnv>();
  app.use(securityHeaders, nativeAppCors, (c: Context<HttpEnv>, next) => {
    decodePath(c); // rejects unsafe paths before any route runs
    return next();
  });
  for (const route of routes) app.route('/', route);
  app.notFound(c => sendError(new ApiError('not-found', 'Route not found'), c));
  app.onError(sendError);

  const listener = getRequestListener(app.fetch, {
    overrideGlobalObjects: false,
    // The adapter would close the socket of a rejected upload while the client is still sending; see sendError.
    autoCleanupIncoming: false,
  });
  const server = createServer((request, response) => {
    response.on('error', () => {}); // the client disconnected before the response was sent
    // Frees what has arrived of the body. A request that still waits for its turn would keep it.
    response.once('close', () => void request.read());
    const client: Client = { account: toHousehold(getClientIp(request, behindProxy)), isStaff: false };
    const handle = async () => {
      await requestTurn(client);
      if (response.destroyed) return;
      const isSent = new Promise(resolve => response.once('close', resolve));
      void runForClient(client, () => listener(request, response));
      await Promise.race([isSent, sleep(MAX_REQUEST_TURN_MS, undefined, { ref: false })]);
      await sleep(REQUEST_INTERVAL_MS);
    };
    void runningRequests.run('', handle, client);
  });

  // An image upload can take minutes on a mobile network, but the headers never do.
  server.headersTimeout = 15_000;
  server.requestTimeout = 180_000;
  server.keepAliveTimeout = 30_000;
  // Of silence, as from a client that has stopped reading a response.
  server.timeout = 120_000;
  return server;
}

function sendError(error: Error, c: Context<HttpEnv>): Response {
  const { incoming } = c.env;
  // The client disconnected while sending the body, which is not worth logging.
  if (incoming.errored) return c.body(null, 400);
  const { code, message } = toApiError(error, `${c.req.method} ${new URL(c.req.url).pathname}`);
  // Discard the rest of the body, or a client that is still sending would see a reset instead of this response.
  incoming.resume();
  return sendJson(c, { error: code, message }, HTTP_STATUS[code]);
}
