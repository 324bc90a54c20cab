import { toAllocation, toProvider } from '#backend/http/client-ip';
import type { DocumentStore } from '#backend/engine/store/store';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter, tryConsumeAll } from '../shared-rate-limiter.ts';

/** The part of the shop's codes that is kept for devices from which the number has signed in before. */
const RESERVED_FOR_KNOWN_DEVICES = 0.1;
/** The part of the shop's codes that the new devices of one IPv6 provider can use together. */
const MAX_PART_OF_PROVIDER = 0.7;

const perHour = (name: string, limit: number) => new SharedRateLimiter(name, limit, minutes(60));

/** Counts the codes for one number on all its known devices together, and on the new ones of each network. */
const perRequester = perHour('codesPerRequester', 10);
/** Counts the codes for one number on all new devices, which can be its owner's or strangers'. */
const perNumber = perHour('codesPerNumber', 30);
/** Counts the codes for new devices of one network. Its part of the shop's codes limits them. */
const perNetwork = perHour('codesPerNetwork', Infinity);

interface CodeRequest {
  phoneNo: string;
  ipAddress: string;
  /** Whether the number has signed in from the device. */
  isKnownDevice: boolean;
}

/**
 * Counts a code that is about to be sent. Returns false if it must not be. `maxPerShop` codes an hour, which cap the SMS
 * bill, are shared out among those who ask. `Infinity`, as in a sandbox, turns all limits off.
 *
 * This limits guessing too, because only a message allows guesses: five, of which one in a million is right. So strangers
 * have 200,000 messages sent for each account that they take over. Wrong codes have no limit of their own, with which they
 * could lock others out. A sign-in resets no limit, because strangers have numbers too.
 */
export async function tryCountCode(
  store: DocumentStore,
  maxPerShop: number,
  { phoneNo, ipAddress, isKnownDevice }: CodeRequest,
): Promise<boolean> {
  if (maxPerShop === Infinity) return true;
  const shop = { limiter: perHour('codesPerShop', maxPerShop), key: '' };
  if (isKnownDevice) {
    const owner = { limiter: perRequester, key: phoneNo };
    return tryConsumeAll(store, [owner, { ...shop, visitor: owner }]);
  }
  const network = toAllocation(ipAddress);
  const provider = toProvider(ipAddress);
  const perProvider = perHour('codesPerProvider', Math.ceil(maxPerShop * MAX_PART_OF_PROVIDER));
  const requester = { limiter: perRequester, key: `${phoneNo} ${network}` };
  const visitor = { limiter: perNetwork, key: network };
  return tryConsumeAll(store, [
    requester,
    { limiter: perNumber, key: phoneNo, visitor: requester },
    visitor,
    ...(provider ? [{ limiter: perProvider, key: provider, visitor }] : []),
    { ...shop, visitor, reserved: Math.floor(maxPerShop * RESERVED_FOR_KNOWN_DEVICES) },
  ]);
}
