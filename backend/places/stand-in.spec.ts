import { expect, it } from 'vitest';
import { townPlaces } from './stand-in.ts';

const { places } = townPlaces();
const addressAt = async (lat: number, lng: number) =>
  (await places.at({ lat, lng })).results[0]?.formatted_address;

it.each(['12, Princess Street, Fort Kochi', '1, Infopark Road', '120, Museum Road'])(
  '%s is found again at its own position',
  async address => {
    const [found] = (await places.find(address)).results;
    const { lat, lng } = found!.geometry.location;
    expect(found!.formatted_address).toContain(address);
    expect(await addressAt(lat, lng)).toBe(found!.formatted_address);
  },
);

it.each([
  ['a phone that does not tell its place', 37.419857, -122.078827, /Fort Kochi, Kochi, Kerala 682001/],
  ['a phone in Europe', 52.52, 13.4, /Kochi, Kerala/],
  ['the middle of the lake', 10.00131, 76.25061, undefined],
])('%s', async (_, lat, lng, address) => {
  if (address) expect(await addressAt(lat, lng)).toMatch(address);
  else expect(await places.at({ lat, lng })).toEqual({ status: 'ZERO_RESULTS', results: [] });
});
