export interface LatLng {
  lat: number;
  lng: number;
}

/** What the maps service answers, in its own form: for an address, or for a position. The best match comes first. */
export interface GeocodingResponse {
  status: 'OK' | 'ZERO_RESULTS' | 'OVER_QUERY_LIMIT' | 'REQUEST_DENIED' | 'INVALID_REQUEST' | 'UNKNOWN_ERROR';
  /** False when the look-up failed in spite of its status. */
  success?: boolean;
  results: readonly GeocodedPlace[];
}

export interface GeocodedPlace {
  formatted_address: string;
  /** The postal code is the one whose types contain "postal_code". */
  address_components: readonly { long_name: string; types: readonly string[] }[];
  geometry: { location: LatLng };
}
