import type { IncomingMessage } from 'node:http';
import { isIPv6 } from 'node:net';

const isLoopback = (address: string) => /^(127\.|::1$|::ffff:127\.)/.test(address);

/**
 * Returns the client's IP address, for rate limits. Only the last X-Forwarded-For entry is used: the proxy appends
 * it, and the client can forge the earlier ones.
 */
export function getClientIp(request: IncomingMessage, behindProxy: boolean): string {
  const forwardedIp =
    behindProxy &&
    String(request.headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1)
      ?.trim();
  return toNetworkPrefix(forwardedIp || request.socket.remoteAddress || '');
}

/** Reduces an IPv6 address to its /64 prefix, because one household or phone controls a whole /64 network. */
function toNetworkPrefix(address: string): string {
  if (!isIPv6(address) || address.includes('.')) return address;
  const [start = [], end = []] = address.split('::').map(part => part.split(':'));
  const zeros = Array<string>(8 - start.length - end.length).fill('0');
  return [...start, ...zeros, ...end].slice(0, 4).join(':');
}

/**
 * Whether the request comes directly from this machine. A local proxy also connects over loopback, but adds a
 * forwarding header. The Host check stops DNS rebinding, where a remote page points its own name at this machine.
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
