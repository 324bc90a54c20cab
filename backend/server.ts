import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { RefusalCode } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import { refusalFrom } from './refusal-from.ts';
import { crossOrigin, everywhere } from './web/headers.ts';
import { json, readBody, type Answered, type Asked, type Route } from './web/route.ts';
import { addressOf, isFromHere } from './web/who-asks.ts';

const statusOf: Record<RefusalCode, number> = {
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
export function webServer(
  routes: readonly Route[],
  otherwise: Route['answer'],
  behindProxy: boolean,
): Server {
  const server = createServer(async (request, response) => {
    response.on('error', () => {}); // gone before the answer was
    try {
      send(response, crossOrigin(request), await answer(request));
    } catch (error) {
      if (request.errored) return; // gone while it was still sending
      const { code, message } = refusalFrom(error, `${request.method} ${request.url?.split('?')[0]}`);
      // Whoever is still sending would find the line cut, instead of the reason on it.
      request.resume();
      send(response, crossOrigin(request), json({ refused: code, text: message }, statusOf[code]));
    }
  });

  async function answer(request: IncomingMessage): Promise<Answered> {
    if (request.method === 'OPTIONS') return { status: 204 };
    const path = pathOf(request);
    const method = request.method === 'HEAD' ? 'GET' : request.method;
    const route = routes.find(route => route.method === method && leadsTo(route.path, path));
    if (!route && method !== 'GET') throw new Refused('not-found', 'Nothing takes this here');
    const asked: Asked = {
      path,
      headers: request.headers,
      address: addressOf(request, behindProxy),
      fromHere: isFromHere(request),
      body: largest => readBody(request, largest),
    };
    return (route?.answer ?? otherwise)(asked);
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
  throw new Refused('invalid', 'That is no path');
}

function send(
  response: ServerResponse,
  shared: Answered['headers'],
  { status = 200, headers, body }: Answered,
): void {
  const length = body === undefined ? {} : { 'Content-Length': Buffer.byteLength(body) };
  response.writeHead(status, { ...everywhere, ...shared, ...headers, ...length });
  response.end(body);
}
