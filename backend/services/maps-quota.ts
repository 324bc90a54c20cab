import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import { toAllocation } from '#backend/http/client-ip';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from './shared-rate-limiter.ts';

export const MAX_MAPS_REQUESTS_PER_HOUR = 300;

/** Limits the requests to the maps provider, because each of them costs money. */
export class MapsQuota {
  private readonly store: DocumentStore;
  private readonly maxPerShop: number;
  private readonly perShop: SharedRateLimiter;
  private readonly perClient = new RateLimiter(MAX_MAPS_REQUESTS_PER_HOUR, minutes(60));
  /** Several guests can share one allocation of addresses, but so can one guest who keeps changing the address. */
  private readonly perAllocation = new RateLimiter(2 * MAX_MAPS_REQUESTS_PER_HOUR, minutes(60));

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

  private async tryConsume({ uid, address }: { uid: string | undefined; address: string }): Promise<boolean> {
    if (!this.perClient.tryConsume(uid ?? address)) return false;
    if (!uid && !this.perAllocation.tryConsume(toAllocation(address))) return false;
    if (this.maxPerShop === Infinity) return true;
    const reserved = uid ? 0 : Math.floor(this.maxPerShop / 2);
    return this.perShop.tryConsume(this.store, '', 1, reserved);
  }
}
