import { z } from 'zod';
import { MAX_PLACE_QUERY_LENGTH, MIN_PLACE_QUERY_LENGTH } from '#domain/places/place-suggestion';
import { allowAnyone, callable } from '../callable.ts';

/** Open to guests: a shop that sells by distance asks for the place before anyone signs in. */
export const suggestPlaces = callable({
  name: 'location-suggestPlaces',
  allow: allowAnyone,
  input: z.object({ query: z.string().min(MIN_PLACE_QUERY_LENGTH).max(MAX_PLACE_QUERY_LENGTH) }),
  run: ({ query }, { backend }) => backend.maps.suggestPlaces(query),
});

/** Returns the position of a suggested place, or null if it has none. */
export const getPlacePosition = callable({
  name: 'location-getPlacePosition',
  allow: allowAnyone,
  input: z.object({ placeId: z.string().regex(/^[\w-]{1,1000}$/) }),
  run: async ({ placeId }, { backend }) => (await backend.maps.placePosition(placeId)) ?? null,
});
