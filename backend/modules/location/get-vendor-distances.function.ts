import { ApiError } from '#domain/cloud/api-error';
import { MAX_IN_VALUES } from '#domain/cloud/query';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { boundedArray } from '#backend/lib/bounded-array';
import { positionSchema, textSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** Guests can call this and each maps request costs money. The limit allows for many clients behind one IP address. */
const rateLimiter = new RateLimiter(60, minutes(1));

/** Returns the road distance in kilometers to each vendor, by vendor id. Unreachable vendors are omitted. */
export const getVendorDistances = callable({
  name: 'location-getVendorDistances',
  allow: allowAnyone,
  input: positionSchema.extend({ vendors: boundedArray(textSchema, MAX_IN_VALUES) }),
  run: async (
    { vendors, ...origin },
    { caller, clientIp, backend: { store, maps } },
  ): Promise<Record<string, number>> => {
    if (!rateLimiter.tryConsume(caller.uid || clientIp)) throw new ApiError('too-many');

    const found = await store.list('features/multiVendor/vendors', {
      where: [['$id', 'in', vendors]],
    });
    const located = found.flatMap(({ id, vendorAddress: { lat, lng } = {} }) =>
      lat !== undefined && lng !== undefined ? [{ id, position: { lat, lng } }] : [],
    );
    const meters = await maps.distances(
      origin,
      located.map(({ position }) => position),
    );
    return Object.fromEntries(
      located.flatMap(({ id }, index) => (meters[index] ? [[id, meters[index] / 1000]] : [])),
    );
  },
});
