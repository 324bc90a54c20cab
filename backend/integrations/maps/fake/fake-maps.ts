import type { GeocodedPlace, GeocodingResponse, LatLng } from '#domain/places/geocoding';
import { Scenario } from '../../sandbox/scenario.ts';
import { houseNear } from './house-near.ts';
import type { MapsProvider } from '../maps.ts';
import { houseAt, metresOfBlock, onMap, town, townSide, type Street } from './town.ts';

/** The maps service of a world that has only one town. */
export function createFakeMaps() {
  const rehearsal = new Scenario('Places', ['known places', 'over the limit', 'no answer']);

  function answer(places: readonly GeocodedPlace[]): GeocodingResponse {
    if (rehearsal.current === 'no answer') throw new Error('The stand-in was told not to answer');
    if (rehearsal.current === 'over the limit') return { status: 'OVER_QUERY_LIMIT', results: [] };
    return { status: places.length ? 'OK' : 'ZERO_RESULTS', results: places };
  }

  const places: MapsProvider = {
    geocode: async address => answer(placesNamed(address)),
    reverseGeocode: async position => answer(placesNear(position)),
    distances: async (from, to) => {
      if (rehearsal.current !== 'known places')
        throw new Error(`The stand-in was told: ${rehearsal.current}`);
      return to.map(position => metresByRoad(from, position));
    },
  };
  return { places, rehearsal };
}

/** A street by its name, or an area by its name or pincode: then the middle of its first street. */
function placesNamed(address: string): GeocodedPlace[] {
  const asked = address.toLowerCase();
  const inText = (name: string) => asked.includes(name.toLowerCase());
  const street = town.streets.find(({ name }) => inText(name));
  if (street) return [placeOf(street, Number(/\b\d{1,3}\b/.exec(asked)?.[0] ?? 1))];
  const area =
    town.streets.find(({ pincode }) => inText(pincode)) ?? town.streets.find(({ area }) => inText(area));
  return area ? [placeOf(area, Math.ceil(area.houses / 2))] : [];
}

function placesNear(position: LatLng): GeocodedPlace[] {
  const nearest = houseNear(position);
  return nearest ? [placeOf(nearest.street, nearest.house, nearest.at)] : [];
}

/** Roads are a third longer than a bird's way, which leads to the nearest of the towns that are all the same. */
function metresByRoad(from: LatLng, to: LatLng): number {
  const start = onMap(from);
  const [eastwards, southwards] = onMap(to).map((end, axis) => {
    const way = Math.abs(end - start[axis]!) % townSide;
    return Math.min(way, townSide - way);
  });
  return Math.round(1.3 * Math.hypot(eastwards!, southwards!) * metresOfBlock);
}

function placeOf(street: Street, house: number, location = houseAt(street, house)): GeocodedPlace {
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
