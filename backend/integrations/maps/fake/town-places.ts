import type { LatLng } from '#domain/places/geocoding';
import type { PlaceSuggestion } from '#domain/places/place-suggestion';
import { housePosition, town, type Street } from './town.ts';

const MAX_SUGGESTIONS = 5;

const toWords = (text: string) => text.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];

function place(name: string, description: string, street: Street) {
  return {
    suggestion: { placeId: toWords(name).join('-'), name, description },
    words: toWords(`${name} ${description}`),
    position: housePosition(street, street.houses / 2),
  };
}

/** Areas come first, so that they are suggested before their streets. */
const places = [
  ...town.areas.map(({ name, pincode }) =>
    place(
      name,
      `${town.name}, ${town.state} ${pincode}`,
      town.streets.find(({ area }) => area === name)!,
    ),
  ),
  ...town.streets.map(street => place(street.name, `${street.area}, ${town.name}, ${town.state}`, street)),
];

/** Finds the areas and streets in which every word of the query begins a word. House numbers are ignored. */
export function suggestTownPlaces(query: string): PlaceSuggestion[] {
  const prefixes = toWords(query).filter(word => !/^\d{1,3}$/.test(word));
  if (!prefixes.length) return [];
  return places
    .filter(({ words }) => prefixes.every(prefix => words.some(word => word.startsWith(prefix))))
    .slice(0, MAX_SUGGESTIONS)
    .map(({ suggestion }) => suggestion);
}

export const findTownPlacePosition = (placeId: string): LatLng | undefined =>
  places.find(({ suggestion }) => suggestion.placeId === placeId)?.position;
