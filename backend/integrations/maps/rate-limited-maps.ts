import { ApiError } from '#domain/cloud/api-error';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import type { MapsProvider } from './maps.ts';

export const MAX_MAPS_REQUESTS_PER_HOUR = 300;

const rateLimiter = new RateLimiter(MAX_MAPS_REQUESTS_PER_HOUR, minutes(60));

/** The maps provider as one client may use it, because each request costs money. `key` is a user id or an IP address. */
export function rateLimitedMaps(maps: MapsProvider, key: string): MapsProvider {
  const limited = async <Result>(request: () => Promise<Result>) => {
    if (!rateLimiter.tryConsume(key)) throw new ApiError('too-many', 'Too many maps requests');
    return request();
  };
  return {
    geocode: address => limited(() => maps.geocode(address)),
    reverseGeocode: position => limited(() => maps.reverseGeocode(position)),
    distances: (from, to) => limited(() => maps.distances(from, to)),
    directions: (from, to) => limited(() => maps.directions(from, to)),
    suggestPlaces: query => limited(() => maps.suggestPlaces(query)),
    placePosition: placeId => limited(() => maps.placePosition(placeId)),
  };
}
