import { ApiError } from '#domain/cloud/api-error';
import type { Vendor } from '#domain/vendor/vendor';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { number, record, texts } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** Guests may ask, and the shop pays for each answer. Many phones can share one address. */
const limit = new RateLimiter(60, minutes(1));

/** Kilometres by road from the shopper's place to these vendors, by their ids. Who cannot be reached is left out. */
export const getVendorDistances = callable(
  'location-getVendorDistances',
  allowAnyone,
  async (
    argument,
    { caller, clientIp: address, backend: { store, places } },
  ): Promise<Record<string, number>> => {
    const { lat, lng, vendors } = record(argument);
    const from = { lat: number(lat), lng: number(lng) };
    const where = [['$id', 'in', texts(vendors)]] as const;
    if (!limit.tryConsume(caller.uid || address)) throw new ApiError('too-many');

    const found = await store.list<Vendor>('features/multiVendor/vendors', { where });
    const placed = found.flatMap(({ id, vendorAddress: { lat, lng } = {} }) =>
      lat !== undefined && lng !== undefined ? [{ id, at: { lat, lng } }] : [],
    );
    const metres = await places.distances(
      from,
      placed.map(({ at }) => at),
    );
    return Object.fromEntries(
      placed.flatMap(({ id }, place) => (metres[place] ? [[id, metres[place] / 1000]] : [])),
    );
  },
);
