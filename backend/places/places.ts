export interface Position {
  lat: number;
  lng: number;
}

/** Answers of the maps service, in its own form: screens read them as they are. */
export interface GeocodingAnswer {
  status: 'OK' | 'ZERO_RESULTS' | 'OVER_QUERY_LIMIT' | 'REQUEST_DENIED' | 'INVALID_REQUEST' | 'UNKNOWN_ERROR';
  results: readonly GeocodedPlace[];
}

export interface GeocodedPlace {
  formatted_address: string;
  address_components: readonly { long_name: string; types: readonly string[] }[];
  geometry: { location: Position };
}

/** Turns addresses into positions and back. Both fail when the service does not answer. */
export interface Places {
  find(address: string): Promise<GeocodingAnswer>;
  at(position: Position): Promise<GeocodingAnswer>;
}
