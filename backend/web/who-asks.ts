import type { IncomingMessage } from 'node:http';
import { isIPv6 } from 'node:net';

const isLoopback = (address: string) => /^(127\.|::1$|::ffff:127\.)/.test(address);

/** The address of whoever asks. The proxy adds the one it sees at the end; what stands before it may be invented. */
export function addressOf(request: IncomingMessage, behindProxy: boolean): string {
  const passedOn =
    behindProxy &&
    String(request.headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1)
      ?.trim();
  return passedOn || request.socket.remoteAddress || '';
}

/**
 * Asked on this machine itself. A proxy on it also connects from here, but says so; and a page from elsewhere that
 * has its own name point to this machine still sends that name.
 */
export function isFromHere(request: IncomingMessage): boolean {
  const { headers, socket } = request;
  return (
    isLoopback(socket.remoteAddress ?? '') &&
    !headers['x-forwarded-for'] &&
    !headers.forwarded &&
    /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(headers.host ?? '')
  );
}
