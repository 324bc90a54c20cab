export interface LatLng {
  lat: number;
  lng: number;
}

/** A geocoding or reverse geocoding response, in the maps provider's format. The best match comes first. */
export interface GeocodingResponse {
  status: 'OK' | 'ZERO_RESULTS' | 'OVER_QUERY_LIMIT' | 'REQUEST_DENIED' | 'INVALID_REQUEST' | 'UNKNOWN_ERROR';
  /** False if the lookup failed, regardless of `status`. */
  success?: boolean;
  results: readonly GeocodedPlace[];
}

export interface GeocodedPlace {
  formatted_address: string;
  /** The postal code is the one whose types contain "postal_code". */
  address_components: readonly { long_name: string; types: readonly string[] }[];
  geometry: { location: LatLng };
}
