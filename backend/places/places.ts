import type { GeocodingAnswer, Position } from '#domain/places/geocoding';

/** Turns addresses into positions and back. Both fail when the service does not answer. */
export interface Places {
  find(address: string): Promise<GeocodingAnswer>;
  at(position: Position): Promise<GeocodingAnswer>;
}
