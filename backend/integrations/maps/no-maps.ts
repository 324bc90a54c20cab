import { ApiError } from '#domain/cloud/api-error';
import type { MapsProvider } from './maps.ts';

/** Stands in for the maps of a shop without an account: it finds nothing. */
export const noMaps: MapsProvider = {
  geocode: async () => ({ status: 'ZERO_RESULTS', results: [] }),
  reverseGeocode: async () => ({ status: 'ZERO_RESULTS', results: [] }),
  distances: async (_, to) => to.map(() => undefined),
  // No result would mean that no road leads there, and blame the address.
  directions: async () => {
    throw new ApiError('unavailable', 'The shop has no maps account');
  },
  suggestPlaces: async () => [],
  placePosition: async () => undefined,
};
