import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import { isStaff } from '#backend/engine/access/caller';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { minutes } from '#backend/lib/rate-limiter';
import type { ClientSession } from './auth/client-session.ts';
import { SharedRateLimiter, tryConsumeAll, visitorQuotas } from './shared-rate-limiter.ts';

export const MAX_MAPS_REQUESTS_PER_HOUR = 300;

const requestsPerClient = new SharedRateLimiter('mapsPerClient', MAX_MAPS_REQUESTS_PER_HOUR, minutes(60));
/** Several guests can share one allocation. */
const requestsPerAllocation = new SharedRateLimiter(
  'mapsPerAllocation',
  2 * MAX_MAPS_REQUESTS_PER_HOUR,
  minutes(60),
);

/** Limits the requests to the maps provider, because each of them costs money. */
export class MapsQuota {
  private readonly store: DocumentStore;
  private readonly maxPerShop: number;

  /** `maxPerShop`: requests an hour of all shoppers and guests together. Half are kept for those who have signed in. */
  constructor(store: DocumentStore, maxPerShop: number) {
    this.store = store;
    this.maxPerShop = maxPerShop;
  }

  /** Returns the maps provider as this client may use it. */
  limit(maps: MapsProvider, client: Pick<ClientSession, 'uid' | 'address' | 'caller'>): MapsProvider {
    const { store, maxPerShop } = this;
    const quotas = visitorQuotas(requestsPerClient, requestsPerAllocation, client);
    const visitor = quotas.at(-1)!;
    const limit = client.uid ? maxPerShop : maxPerShop / 2;
    const perShop = new SharedRateLimiter('mapsRequests', limit, minutes(60));
    if (maxPerShop < Infinity && !isStaff(client.caller))
      quotas.push({ limiter: perShop, key: '', visitor, reserved: maxPerShop / 10 });
    const limited = async <Result>(request: () => Promise<Result>) => {
      if (!(await tryConsumeAll(store, quotas))) throw new ApiError('too-many', 'Too many maps requests');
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
}
