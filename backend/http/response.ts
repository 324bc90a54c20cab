import type { Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** Sends JSON that browsers and proxies must not cache, since it usually depends on the caller. */
export function sendJson(c: Context, value: unknown, status: ContentfulStatusCode = 200): Response {
  return c.json(value, status, { 'Cache-Control': 'no-store' });
}

/** Sends binary content. Content-Length is set explicitly so that responses to HEAD requests include it. */
export function sendBytes(c: Context, content: Buffer, contentType: string): Response {
  // Hono's body type excludes views of a SharedArrayBuffer, which the backend never creates.
  return c.body(content as Buffer<ArrayBuffer>, 200, {
    'Content-Type': contentType,
    'Content-Length': String(content.length),
  });
}
