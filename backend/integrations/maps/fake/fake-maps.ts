import type { GeocodedPlace, GeocodingResponse, LatLng } from '#domain/places/geocoding';
import { Scenario } from '../../sandbox/scenario.ts';
import { findNearestHouse } from './nearest-house.ts';
import type { MapsProvider } from '../maps.ts';
import { findTownPlacePosition, suggestTownPlaces } from './town-places.ts';
import { findTownRoute } from './town-routes.ts';
import { housePosition, BLOCK_SIZE_METERS, toMapPoint, town, TOWN_SIDE_BLOCKS, type Street } from './town.ts';

/** A fake maps provider that knows only the sandbox town. */
export function createFakeMaps() {
  const scenario = new Scenario('Places', ['known places', 'over the limit', 'no answer']);

  function respond(places: readonly GeocodedPlace[]): GeocodingResponse {
    if (scenario.current === 'no answer') throw new Error('Simulated maps failure: no response');
    if (scenario.current === 'over the limit') return { status: 'OVER_QUERY_LIMIT', results: [] };
    return { status: places.length ? 'OK' : 'ZERO_RESULTS', results: places };
  }

  function unlessFailing<Result>(result: Result): Result {
    if (scenario.current !== 'known places') throw new Error(`Simulated maps failure: ${scenario.current}`);
    return result;
  }

  const maps: MapsProvider = {
    geocode: async address => respond(findPlacesByAddress(address)),
    reverseGeocode: async position => respond(findPlacesNear(position)),
    distances: async (from, to) => unlessFailing(to.map(position => roadDistanceMeters(from, position))),
    directions: async (from, to) => unlessFailing(findTownRoute(from, to)),
    suggestPlaces: async query => unlessFailing(suggestTownPlaces(query)),
    placePosition: async placeId => unlessFailing(findTownPlacePosition(placeId)),
  };
  return { maps, scenario };
}

/** Matches a street by name, or else an area by pincode or name (giving the middle of its first street). */
function findPlacesByAddress(address: string): GeocodedPlace[] {
  const query = address.toLowerCase();
  const queryContains = (name: string) => query.includes(name.toLowerCase());
  const street = town.streets.find(({ name }) => queryContains(name));
  if (street) return [toGeocodedPlace(street, Number(/\b\d{1,3}\b/.exec(query)?.[0] ?? 1))];
  const area =
    town.streets.find(({ pincode }) => queryContains(pincode)) ??
    town.streets.find(({ area }) => queryContains(area));
  return area ? [toGeocodedPlace(area, Math.ceil(area.houses / 2))] : [];
}

function findPlacesNear(position: LatLng): GeocodedPlace[] {
  const nearest = findNearestHouse(position);
  return nearest ? [toGeocodedPlace(nearest.street, nearest.house, nearest.at)] : [];
}

/** Estimates the road distance as 1.3 times the straight line to the nearest copy of the destination. */
function roadDistanceMeters(from: LatLng, to: LatLng): number {
  const start = toMapPoint(from);
  const [dx, dy] = toMapPoint(to).map((end, axis) => {
    const offset = Math.abs(end - start[axis]!) % TOWN_SIDE_BLOCKS;
    return Math.min(offset, TOWN_SIDE_BLOCKS - offset);
  });
  return Math.round(1.3 * Math.hypot(dx!, dy!) * BLOCK_SIZE_METERS);
}

function toGeocodedPlace(
  street: Street,
  house: number,
  location = housePosition(street, house),
): GeocodedPlace {
  const number = Math.min(Math.max(house, 1), street.houses);
  const component = (long_name: string, ...types: string[]) => ({ long_name, types });
  return {
    formatted_address: `${number}, ${street.name}, ${street.area}, ${town.name}, ${town.state} ${street.pincode}, ${town.country}`,
    address_components: [
      component(String(number), 'street_number'),
      component(street.name, 'route'),
      component(street.area, 'sublocality', 'political'),
      component(town.name, 'locality', 'political'),
      component(town.state, 'administrative_area_level_1', 'political'),
      component(town.country, 'country', 'political'),
      component(street.pincode, 'postal_code'),
    ],
    geometry: { location },
  };
}
