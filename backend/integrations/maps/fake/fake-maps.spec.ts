import { expect, it } from 'vitest';
import { haversineKm } from '#domain/places/haversine';
import { createFakeMaps } from './fake-maps.ts';
import { housePosition, toLatLng, toMapPoint, addPoints, town, TOWN_SIDE_BLOCKS } from './town.ts';

const { maps } = createFakeMaps();
const addressAt = async (lat: number, lng: number) =>
  (await maps.reverseGeocode({ lat, lng })).results[0]?.formatted_address;

it.each(['12, Princess Street, Fort Kochi', '1, Infopark Road', '120, Museum Road'])(
  'geocodes %s and reverse-geocodes it to the same address',
  async address => {
    const [place] = (await maps.geocode(address)).results;
    const { lat, lng } = place!.geometry.location;
    expect(place!.formatted_address).toContain(address);
    expect(await addressAt(lat, lng)).toBe(place!.formatted_address);
  },
);

it('returns the road distance, also from a copy of the town on another continent', async () => {
  const [home, shop] = [housePosition(town.streets[0]!, 12), housePosition(town.streets[9]!, 12)];
  const [toSelf, meters] = await maps.distances(home, [home, shop]);
  expect(toSelf).toBe(0);
  expect(meters).toBeGreaterThan(1000);
  const sameStreetInEurope = toLatLng(
    addPoints(toMapPoint(home), [100 * TOWN_SIDE_BLOCKS, -200 * TOWN_SIDE_BLOCKS]),
  );
  expect((await maps.distances(sameStreetInEurope, [shop]))[0]).toBeCloseTo(meters!, -1);
});

it.each([
  [
    'finds an address for the default position of a device without location',
    37.419857,
    -122.078827,
    /Fort Kochi, Kochi, Kerala 682001/,
  ],
  ['finds an address for a position in Europe', 52.52, 13.4, /Kochi, Kerala/],
  ['finds no address in the middle of the lake', 10.00131, 76.25061, undefined],
])('%s', async (_, lat, lng, address) => {
  if (address) expect(await addressAt(lat, lng)).toMatch(address);
  else expect(await maps.reverseGeocode({ lat, lng })).toEqual({ status: 'ZERO_RESULTS', results: [] });
});

it('routes along the streets, without gaps, from every street of the town', async () => {
  const home = housePosition(town.streets[0]!, 12);
  for (const street of town.streets) {
    const start = housePosition(street, 100);
    const { path, distanceMeters } = (await maps.directions(start, home))!;
    const steps = path.slice(1).map((point, index) => haversineKm(path[index]!, point));
    expect(Math.max(...steps)).toBeLessThan(0.05);
    expect(haversineKm(path.at(-1)!, home)).toBeLessThan(0.03);
    expect(await addressAt(path[0]!.lat, path[0]!.lng)).toContain(street.name);
    expect(distanceMeters / 1000).toBeGreaterThan(0.7 * haversineKm(path[0]!, home));
  }
});

it('routes to the town from a position on another continent', async () => {
  const home = housePosition(town.streets[0]!, 12);
  const { path } = (await maps.directions({ lat: 52.52, lng: 13.4 }, home))!;
  expect(haversineKm(path[0]!, home)).toBeLessThan(5);
});

it.each([
  ['fort k', ['Fort Kochi', 'Princess Street', 'Tower Road', 'Rose Street', 'Burgher Street']],
  ['12, ROSE st', ['Rose Street']],
  ['682301', ['Thripunithura']],
  ['Atlantis', []],
  ['..', []],
])('suggests places for "%s"', async (query, names) => {
  expect((await maps.suggestPlaces(query)).map(({ name }) => name)).toEqual(names);
});
