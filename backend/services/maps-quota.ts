import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter, tryConsumeAll, visitorQuotas } from './shared-rate-limiter.ts';

export const MAX_MAPS_REQUESTS_PER_HOUR = 300;

const requestsPerClient = new SharedRateLimiter('mapsPerClient', MAX_MAPS_REQUESTS_PER_HOUR, minutes(60));
/** Several guests can share one allocation. */
const requestsPerAllocation = new SharedRateLimiter(
  'mapsPerAllocation',
  2 * MAX_MAPS_REQUESTS_PER_HOUR,
  minutes(60),
);

/** Limits the requests to the maps provider, because each of them costs money, and shares them out among those who ask. */
export class MapsQuota {
  private readonly store: DocumentStore;
  private readonly maxPerShop: number;
  private readonly perShop: SharedRateLimiter;

  /** `maxPerShop`: requests an hour, of which half are kept for users who have signed in. */
  constructor(store: DocumentStore, maxPerShop: number) {
    this.store = store;
    this.maxPerShop = maxPerShop;
    this.perShop = new SharedRateLimiter('mapsRequests', maxPerShop, minutes(60));
  }

  /** Returns the maps provider as this client may use it. */
  limit(maps: MapsProvider, client: { uid: string | undefined; address: string }): MapsProvider {
    const limited = async <Result>(request: () => Promise<Result>) => {
      if (!(await this.tryConsume(client))) throw new ApiError('too-many', 'Too many maps requests');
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

  private tryConsume(client: { uid: string | undefined; address: string }): Promise<boolean> {
    const quotas = visitorQuotas(requestsPerClient, requestsPerAllocation, client);
    if (this.maxPerShop === Infinity) return tryConsumeAll(this.store, quotas);
    const reserved = client.uid ? 0 : Math.floor(this.maxPerShop / 2);
    const shared = { limiter: this.perShop, key: '', reserved, visitor: quotas.at(-1)! };
    return tryConsumeAll(this.store, [...quotas, shared]);
  }
}
