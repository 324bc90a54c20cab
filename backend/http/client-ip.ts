import type { IncomingMessage } from 'node:http';
import { isIP, isIPv6 } from 'node:net';
import { nativeAppOrigins } from './headers.ts';

const isLoopback = (address: string) => /^(127\.|::1$|::ffff:127\.)/.test(address);

/**
 * Returns the client's IP address, for rate limits. Only the last X-Forwarded-For entry is used: the proxy appends
 * it, and the client can forge the earlier ones.
 */
export function getClientIp(request: IncomingMessage, behindProxy: boolean): string {
  const forwarded = String(request.headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)!
    .trim()
    // Some proxies append the port. The address would then be invalid, and all clients would share the proxy's limits.
    .replace(/^([\d.]+|\[.+\]):\d+$/, '$1')
    .replace(/^\[(.+)\]$/, '$1');
  const address = behindProxy && isIP(forwarded) ? forwarded : (request.socket.remoteAddress ?? '');
  // Drops the zone of an IPv6 address, as in fe80::1%eth0.
  return toNetworkPrefix(address.split('%')[0]!);
}

/** Reduces an IPv6 address to its /64 prefix, because one household or phone controls a whole /64 network. */
function toNetworkPrefix(address: string): string {
  if (!isIPv6(address) || address.includes('.')) return address;
  const [start = [], end = []] = address.split('::').map(part => part.split(':'));
  const zeros = Array<string>(8 - start.length - end.length).fill('0');
  return [...start, ...zeros, ...end].slice(0, 4).join(':');
}

/**
 * Returns the part of an address from `getClientIp` whose guests take turns as one. Most IPv6 providers give a household a /56
 * network, in which it can use another address for each request. An IPv4 address is its own.
 */
export function toHousehold(address: string): string {
  if (address.includes('.')) return address;
  const [subnet = '0', ...provider] = address.split(':').reverse();
  return [...provider.reverse(), (Number.parseInt(subnet, 16) >> 8).toString(16)].join(':');
}

/**
 * Returns the wider network of an address from `getClientIp`: the /48 that an IPv6 provider allocates to one customer,
 * who can change the address within it at will. An IPv4 address is its own.
 */
export const toAllocation = (address: string): string =>
  address.includes('.') ? address : address.split(':').slice(0, 3).join(':');

/**
 * Returns the /32 that an IPv6 provider has for all its customers, or undefined for an IPv4 address. An attacker with a network of
 * that size can use any number of allocations.
 */
export const toProvider = (address: string): string | undefined =>
  address.includes('.') ? undefined : address.split(':').slice(0, 2).join(':');

const PROXY_HEADER = /^(forwarded|via|x-real-ip|x-forwarded-.+)$/;
const LOCAL_HOST = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * Whether the request comes directly from this machine. A local proxy also connects over loopback, but adds a
 * forwarding header or speaks HTTP/1.0. The Host check stops DNS rebinding, where a remote page points its own name at
 * this machine.
 */
export function isLocalRequest({ headers, socket, httpVersion }: IncomingMessage): boolean {
  return (
    isLoopback(socket.remoteAddress ?? '') &&
    httpVersion !== '1.0' &&
    !Object.keys(headers).some(name => PROXY_HEADER.test(name)) &&
    LOCAL_HOST.test(headers.host ?? '')
  );
}

/**
 * Whether the page that made the request is the shop's own: the web app, a native app, or a development server on this
 * machine. Only browsers send an Origin, and only they can be misused by another site.
 */
export function isAllowedOrigin(request: IncomingMessage, publicUrl?: string): boolean {
  const { origin, host } = request.headers;
  if (origin === undefined || nativeAppOrigins.includes(origin)) return true;
  const originHost = URL.parse(origin)?.host;
  if (!originHost) return false;
  const ownHosts = [host, request.headers['x-forwarded-host'], publicUrl && URL.parse(publicUrl)?.host];
  return ownHosts.includes(originHost) || (LOCAL_HOST.test(originHost) && isLocalRequest(request));
}
