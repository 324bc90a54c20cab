import type { GeocodingAnswer, Position } from '#domain/places/geocoding';

/** Turns addresses into positions and back, and knows the roads. All fail when the service does not answer. */
export interface Places {
  find(address: string): Promise<GeocodingAnswer>;
  at(position: Position): Promise<GeocodingAnswer>;
  /** Metres by road from one position to each of the others; undefined where no road leads. */
  distances(from: Position, to: readonly Position[]): Promise<readonly (number | undefined)[]>;
}
