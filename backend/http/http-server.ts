import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { toApiError } from '#backend/lib/to-api-error';
import { corsHeaders, defaultHeaders } from './headers.ts';
import { json, readBody, type HttpResponse, type HttpRequest, type Route } from './route.ts';
import { getClientIp, isLocalRequest } from './client-ip.ts';

const statusOf: Record<ErrorCode, number> = {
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

/** Everything over plain HTTP: the first route that fits answers, and what no route knows is left to the last one. */
export function createHttpServer(
  routes: readonly Route[],
  otherwise: Route['handle'],
  behindProxy: boolean,
): Server {
  const server = createServer(async (request, response) => {
    response.on('error', () => {}); // gone before the answer was
    try {
      send(response, corsHeaders(request), await answer(request));
    } catch (error) {
      if (request.errored) return; // gone while it was still sending
      const { code, message } = toApiError(error, `${request.method} ${request.url?.split('?')[0]}`);
      // Whoever is still sending would find the line cut, instead of the reason on it.
      request.resume();
      send(response, corsHeaders(request), json({ refused: code, text: message }, statusOf[code]));
    }
  });

  async function answer(request: IncomingMessage): Promise<HttpResponse> {
    if (request.method === 'OPTIONS') return { status: 204 };
    const path = pathOf(request);
    const method = request.method === 'HEAD' ? 'GET' : request.method;
    const route = routes.find(route => route.method === method && leadsTo(route.path, path));
    if (!route && method !== 'GET') throw new ApiError('not-found', 'Nothing takes this here');
    const asked: HttpRequest = {
      path,
      headers: request.headers,
      clientIp: getClientIp(request, behindProxy),
      isLocal: isLocalRequest(request),
      body: largest => readBody(request, largest),
    };
    return (route?.handle ?? otherwise)(asked);
  }

  // A phone may take minutes over a picture, but nobody needs that for a request's first lines.
  server.headersTimeout = 15_000;
  server.requestTimeout = 180_000;
  server.keepAliveTimeout = 30_000;
  return server;
}

const leadsTo = (route: string, path: string) =>
  route.endsWith('/') ? `${path}/`.startsWith(route) : path === route;

function pathOf(request: IncomingMessage): string {
  try {
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://shop').pathname);
    if (!/[\0\\]|(^|\/)\.\.?(\/|$)/.test(path)) return path;
  } catch {
    // Neither an address nor text.
  }
  throw new ApiError('invalid', 'That is no path');
}

function send(
  response: ServerResponse,
  shared: HttpResponse['headers'],
  { status = 200, headers, body }: HttpResponse,
): void {
  const length = body === undefined ? {} : { 'Content-Length': Buffer.byteLength(body) };
  response.writeHead(status, { ...defaultHeaders, ...shared, ...headers, ...length });
  response.end(body);
}
