import { expect, it } from 'vitest';
import { createFakeMaps } from './fake-maps.ts';
import { houseAt, onEarth, onMap, plus, town, townSide } from './town.ts';

const { places } = createFakeMaps();
const addressAt = async (lat: number, lng: number) =>
  (await places.reverseGeocode({ lat, lng })).results[0]?.formatted_address;

it.each(['12, Princess Street, Fort Kochi', '1, Infopark Road', '120, Museum Road'])(
  '%s is found again at its own position',
  async address => {
    const [found] = (await places.geocode(address)).results;
    const { lat, lng } = found!.geometry.location;
    expect(found!.formatted_address).toContain(address);
    expect(await addressAt(lat, lng)).toBe(found!.formatted_address);
  },
);

it('measures the way by road, also from a phone at the other end of the world', async () => {
  const [home, shop] = [houseAt(town.streets[0]!, 12), houseAt(town.streets[9]!, 12)];
  const [nowhere, metres] = await places.distances(home, [home, shop]);
  expect(nowhere).toBe(0);
  expect(metres).toBeGreaterThan(1000);
  const sameStreetInEurope = onEarth(plus(onMap(home), [100 * townSide, -200 * townSide]));
  expect((await places.distances(sameStreetInEurope, [shop]))[0]).toBeCloseTo(metres!, -1);
});

it.each([
  ['a phone that does not tell its place', 37.419857, -122.078827, /Fort Kochi, Kochi, Kerala 682001/],
  ['a phone in Europe', 52.52, 13.4, /Kochi, Kerala/],
  ['the middle of the lake', 10.00131, 76.25061, undefined],
])('%s', async (_, lat, lng, address) => {
  if (address) expect(await addressAt(lat, lng)).toMatch(address);
  else expect(await places.reverseGeocode({ lat, lng })).toEqual({ status: 'ZERO_RESULTS', results: [] });
});
