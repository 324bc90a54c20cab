import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http';
import { ApiError } from '#domain/cloud/api-error';

/** A request as routes see it: its path is decoded and free of tricks. */
export interface HttpRequest {
  path: string;
  headers: IncomingMessage['headers'];
  /** Of whoever asks, for limits. */
  clientIp: string;
  /** From a program or browser on this machine, and not through a proxy. */
  isLocal: boolean;
  /** Refuses a longer one as soon as that shows. */
  body(largest: number): Promise<Buffer>;
}

export interface HttpResponse {
  status?: number;
  headers?: OutgoingHttpHeaders;
  body?: string | Buffer;
}

/** One thing that the backend answers over plain HTTP: a path, or all paths below one that ends in a slash. */
export interface Route {
  method: 'GET' | 'POST';
  path: string;
  handle(asked: HttpRequest): HttpResponse | Promise<HttpResponse>;
}

export const json = (value: unknown, status = 200): HttpResponse => ({
  status,
  headers: { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' },
  body: JSON.stringify(value),
});

export async function readBody(request: IncomingMessage, largest: number): Promise<Buffer> {
  const tooLarge = () => new ApiError('too-large', `At most ${largest} bytes`);
  if (Number(request.headers['content-length'] ?? 0) > largest) throw tooLarge();
  const parts: Buffer[] = [];
  let length = 0;
  // Without this option a refusal would cut the line before its answer is on it.
  for await (const part of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    length += part.length;
    if (length > largest) throw tooLarge();
    parts.push(part);
  }
  return Buffer.concat(parts);
}
