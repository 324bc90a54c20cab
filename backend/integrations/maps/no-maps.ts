import type { MapsProvider } from './maps.ts';

/** Stands in for the maps of a shop without an account: it finds nothing. */
export const noMaps: MapsProvider = {
  geocode: async () => ({ status: 'ZERO_RESULTS', results: [] }),
  reverseGeocode: async () => ({ status: 'ZERO_RESULTS', results: [] }),
  distances: async (_, to) => to.map(() => undefined),
  directions: async () => undefined,
  suggestPlaces: async () => [],
  placePosition: async () => undefined,
};
