import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';
import { ApiError } from '#domain/cloud/api-error';

/** The Hono environment of all routes. `c.env.incoming` is the underlying Node request. */
export interface HttpEnv {
  Bindings: HttpBindings;
}

/**
 * Returns the fully decoded request path; use it instead of `c.req.path` to access files. Throws an `invalid`
 * ApiError for malformed encoding, NUL bytes, backslashes and dot segments (path traversal).
 */
export function decodePath(c: Context<HttpEnv>): string {
  try {
    const path = decodeURIComponent(new URL(c.req.url).pathname);
    if (!/[\0\\]|(^|\/)\.\.?(\/|$)/.test(path)) return path;
  } catch {
    // Malformed percent-encoding is rejected below.
  }
  throw new ApiError('invalid', 'Invalid path');
}

/**
 * Reads the request body as text and throws a `too-large` ApiError as soon as it exceeds `maxBytes`. Hono's
 * `bodyLimit` is not used because it buffers a chunked body before the handler can check the caller.
 */
export async function readBody(c: Context<HttpEnv>, maxBytes: number): Promise<string> {
  const { incoming } = c.env;
  const tooLarge = () => new ApiError('too-large', `The request body exceeds ${maxBytes} bytes`);
  const size = Number(incoming.headers['content-length'] ?? maxBytes);
  if (size > maxBytes) throw tooLarge();
  // A list of the chunks could take a hundred times as much, since each can contain a single byte.
  const body = Buffer.alloc(size);
  let length = 0;
  // By default, leaving the loop destroys the socket before the error response is sent.
  for await (const chunk of incoming.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    if (length + chunk.length > maxBytes) throw tooLarge();
    length += chunk.copy(body, length);
  }
  return body.toString('utf8', 0, length);
}
