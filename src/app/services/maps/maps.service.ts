import { inject, Service } from '@angular/core';
import type { DirectionsResponse } from '#domain/places/directions';
import type { LatLng } from '#domain/places/geocoding';
import type { PlaceSuggestion } from '#domain/places/place-suggestion';
import { Functions } from '#app/platform/cloud/functions';

/** Driving directions and place search. The backend makes the requests, so the app holds no API key. */
@Service()
export class MapsService {
  private readonly functions = inject(Functions);

  /** Never rejects: a failed call has the status `UNKNOWN_ERROR`. */
  getDirections(origin: LatLng, destination: LatLng): Promise<DirectionsResponse> {
    return this.functions
      .call('location-getDirections', { origin, destination })
      .catch(() => ({ status: 'UNKNOWN_ERROR' }));
  }

  suggestPlaces(query: string): Promise<readonly PlaceSuggestion[]> {
    return this.functions.call('location-suggestPlaces', { query });
  }

  getPlacePosition(placeId: string): Promise<LatLng | null> {
    return this.functions.call('location-getPlacePosition', { placeId });
  }
}
