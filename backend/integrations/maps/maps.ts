import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';

/** Turns addresses into positions and back, and knows the roads. All fail when the service does not answer. */
export interface MapsProvider {
  geocode(address: string): Promise<GeocodingResponse>;
  reverseGeocode(position: LatLng): Promise<GeocodingResponse>;
  /** Metres by road from one position to each of the others; undefined where no road leads. */
  distances(from: LatLng, to: readonly LatLng[]): Promise<readonly (number | undefined)[]>;
}
