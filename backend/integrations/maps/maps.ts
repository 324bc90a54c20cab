import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';

/** Geocoding and road distances. Every method rejects when the service does not respond. */
export interface MapsProvider {
  geocode(address: string): Promise<GeocodingResponse>;
  reverseGeocode(position: LatLng): Promise<GeocodingResponse>;
  /** Returns the road distance in meters to each destination, or undefined where there is no route. */
  distances(from: LatLng, to: readonly LatLng[]): Promise<readonly (number | undefined)[]>;
}
