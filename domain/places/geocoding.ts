/** What the maps service answers when it is asked for the address at a position, best match first. */
export interface GeocodingAnswer {
  status: string;
  /** False when the look-up failed in spite of its status. */
  success?: boolean;
  results: readonly GeocodedPlace[];
}

export interface GeocodedPlace {
  formatted_address: string;
  /** The postal code is the one whose types contain "postal_code". */
  address_components: readonly { long_name: string; types: readonly string[] }[];
}
