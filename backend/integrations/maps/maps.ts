import type { DrivingRoute } from '#domain/places/directions';
import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import type { PlaceSuggestion } from '#domain/places/place-suggestion';

/** Geocoding, routes and place search. Every method rejects when the service does not respond. */
export interface MapsProvider {
  geocode(address: string): Promise<GeocodingResponse>;
  reverseGeocode(position: LatLng): Promise<GeocodingResponse>;
  /** Returns the road distance in meters to each destination, or undefined where there is no route. */
  distances(from: LatLng, to: readonly LatLng[]): Promise<readonly (number | undefined)[]>;
  /** Returns undefined if there is no route by car. */
  directions(from: LatLng, to: LatLng): Promise<DrivingRoute | undefined>;
  /** Completes a partly typed place name. */
  suggestPlaces(query: string): Promise<readonly PlaceSuggestion[]>;
  /** Returns undefined if the suggested place has no position. */
  placePosition(placeId: string): Promise<LatLng | undefined>;
}
