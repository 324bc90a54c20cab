import { toAllocation, toProvider } from '#backend/http/client-ip';
import type { DocumentStore } from '#backend/engine/store/store';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter, tryConsumeAll, type Quota } from '../shared-rate-limiter.ts';

const perHour = (name: string, limit: number) => new SharedRateLimiter(name, limit, minutes(60));

/** Counts the codes for one number on all its known devices together, and on the new ones of each network. */
const perRequester = perHour('codesPerRequester', 10);
/** Counts the codes for one number on all new devices, which can be its owner's or strangers'. */
const perNumber = perHour('codesPerNumber', 30);
/** Counts the codes for new devices of one network. Its part of the shop's codes limits them. */
const perNetwork = perHour('codesPerNetwork', Infinity);
const warnings = perHour('codeWarnings', 1);

interface CodeRequest {
  phoneNo: string;
  ipAddress: string;
  /** Whether the number has signed in from the device. */
  isKnownDevice: boolean;
}

/**
 * Counts a code that is about to be sent. Returns false if it must not be. `maxPerShop` codes an hour are shared out among new
 * devices, and as many among known ones, which caps the SMS bill. `Infinity`, as in a sandbox, turns all limits off.
 *
 * This limits guessing too, because only a message allows guesses: five, of which one in a million is right. So strangers
 * have 200,000 messages sent for each account that they take over. Wrong codes have no limit of their own, with which they
 * could lock others out. A sign-in resets no limit, because strangers have numbers too.
 */
export async function tryCountCode(
  store: DocumentStore,
  maxPerShop: number,
  request: CodeRequest,
): Promise<boolean> {
  if (maxPerShop === Infinity) return true;
  if (!(await tryConsumeAll(store, listQuotas(maxPerShop, request)))) return false;
  const isHalfUsed = !(await limitPerShop(maxPerShop / 2).hasCapacity(store, ''));
  if (isHalfUsed && (await warnings.tryConsume(store, '')))
    logger.warn(`Half of the ${maxPerShop} sign-in codes that new devices can get in an hour are used.`);
  return true;
}

const limitPerShop = (limit: number) => perHour('codesPerShop', Math.ceil(limit));

function listQuotas(maxPerShop: number, { phoneNo, ipAddress, isKnownDevice }: CodeRequest): Quota[] {
  if (isKnownDevice) {
    const owner = { limiter: perRequester, key: phoneNo };
    return [owner, { limiter: perHour('codesForKnownDevices', maxPerShop), key: '', visitor: owner }];
  }
  const network = toAllocation(ipAddress);
  const provider = toProvider(ipAddress);
  const requester = { limiter: perRequester, key: `${phoneNo} ${network}` };
  const visitor = { limiter: perNetwork, key: network };
  const perProvider = perHour('codesPerProvider', Math.ceil(0.7 * maxPerShop));
  return [
    requester,
    { limiter: perNumber, key: phoneNo, visitor: requester },
    visitor,
    ...(provider ? [{ limiter: perProvider, key: provider, visitor }] : []),
    // The last tenth is for networks that have requested none.
    { limiter: limitPerShop(maxPerShop), key: '', visitor, reserved: maxPerShop / 10 },
  ];
}
