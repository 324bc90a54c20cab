import { createServer, type Server } from 'node:http';
import { getRequestListener } from '@hono/node-server';
import { Hono, type Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { toApiError } from '#backend/lib/to-api-error';
import { runForClient } from '#backend/lib/current-client';
import { getClientIp } from './client-ip.ts';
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

/** Creates the HTTP server. Routes are matched in the given order; they reject a request by throwing an ApiError. */
export function createHttpServer(routes: readonly Hono<HttpEnv>[], { behindProxy = false } = {}): Server {
  const app = new Hono<HttpEnv>();
  app.use((c, next) =>
    runForClient({ account: getClientIp(c.env.incoming, behindProxy), isStaff: false }, next),
  );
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
    void listener(request, response);
  });

  // An image upload can take minutes on a mobile network, but the headers never do.
  server.headersTimeout = 15_000;
  server.requestTimeout = 180_000;
  server.keepAliveTimeout = 30_000;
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
