import type { IncomingMessage } from 'node:http';
import { isIPv6 } from 'node:net';

const isLoopback = (address: string) => /^(127\.|::1$|::ffff:127\.)/.test(address);

/**
 * Where a request comes from, for limits. The proxy adds the address that it sees at the end; what stands before it may
 * be invented.
 */
export function getClientIp(request: IncomingMessage, behindProxy: boolean): string {
  const passedOn =
    behindProxy &&
    String(request.headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1)
      ?.trim();
  return networkOf(passedOn || request.socket.remoteAddress || '');
}

/** Every home and phone has endless IPv6 addresses of its own: only their first half tells one from another. */
function networkOf(address: string): string {
  if (!isIPv6(address) || address.includes('.')) return address;
  const [start = [], end = []] = address.split('::').map(part => part.split(':'));
  const between = Array<string>(8 - start.length - end.length).fill('0');
  return [...start, ...between, ...end].slice(0, 4).join(':');
}

/**
 * Asked on this machine itself. A proxy on it also connects from here, but says so; and a page from elsewhere that
 * has its own name point to this machine still sends that name.
 */
export function isLocalRequest(request: IncomingMessage): boolean {
  const { headers, socket } = request;
  return (
    isLoopback(socket.remoteAddress ?? '') &&
    !headers['x-forwarded-for'] &&
    !headers.forwarded &&
    /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(headers.host ?? '')
  );
}
