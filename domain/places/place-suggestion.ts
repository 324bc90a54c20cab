export const MIN_PLACE_QUERY_LENGTH = 2;
export const MAX_PLACE_QUERY_LENGTH = 200;

/** A result of the place search. Its position is a separate request, made once the user has chosen it. */
export interface PlaceSuggestion {
  placeId: string;
  name: string;
  /** Where the place is, such as its city and state. */
  description: string;
}
