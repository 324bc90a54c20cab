import { afterEach, expect, it, vi } from 'vitest';
import { createGoogleMaps } from './google-maps.ts';

const maps = createGoogleMaps({
  url: '',
  distancesUrl: 'https://maps.example/matrix',
  directionsUrl: 'https://maps.example/routes',
  placesUrl: 'https://maps.example/places',
  key: 'secret',
});
const shop = { lat: 9.9, lng: 76.2 };
const home = { lat: 10, lng: 76.3 };

const respondWith = (body: object, status = 200) =>
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(body, { status }));
afterEach(() => vi.restoreAllMocks());

it('reads a route, whose coordinates have the longitude first', async () => {
  const coordinates = [shop, home].map(({ lat, lng }) => [lng, lat]);
  respondWith({
    routes: [{ distanceMeters: 900, duration: '165s', polyline: { geoJsonLinestring: { coordinates } } }],
  });
  expect(await maps.directions(shop, home)).toEqual({
    path: [shop, home],
    distanceMeters: 900,
    durationSeconds: 165,
  });
});

it('reads a suggestion without a description, and its position', async () => {
  const structuredFormat = { mainText: { text: 'India' } };
  respondWith({ suggestions: [{ placePrediction: { placeId: 'p1', structuredFormat } }] });
  expect(await maps.suggestPlaces('ind')).toEqual([{ placeId: 'p1', name: 'India', description: '' }]);
  respondWith({ location: { latitude: home.lat, longitude: home.lng } });
  expect(await maps.placePosition('p1')).toEqual(home);
});

it('tells an empty result from a failed request', async () => {
  respondWith({});
  expect(await maps.directions(shop, home)).toBeUndefined();
  expect(await maps.suggestPlaces('zz')).toEqual([]);
  respondWith({ error: { status: 'RESOURCE_EXHAUSTED' } }, 429);
  await expect(maps.directions(shop, home)).rejects.toThrow('429');
});

it('assigns distances to their destinations, whatever the order of the response', async () => {
  const request = respondWith([
    { destinationIndex: 2, condition: 'ROUTE_NOT_FOUND' },
    { destinationIndex: 1, distanceMeters: 4200, condition: 'ROUTE_EXISTS' },
    { condition: 'ROUTE_EXISTS' },
  ] as never);
  expect(await maps.distances(shop, [shop, home, { lat: 0, lng: 0 }])).toEqual([0, 4200, undefined]);
  const { origins } = JSON.parse(request.mock.calls[0]![1]!.body as string) as { origins: unknown };
  expect(origins).toEqual([{ waypoint: { location: { latLng: { latitude: 9.9, longitude: 76.2 } } } }]);
});

it('does not take a distance that could not be measured for a missing road', async () => {
  respondWith([{ destinationIndex: 0, status: { code: 14 } }]);
  await expect(maps.distances(shop, [home])).rejects.toThrow('no distance');
  // The other destinations are still of use.
  respondWith([
    { destinationIndex: 0, status: { code: 14 } },
    { destinationIndex: 1, distanceMeters: 4200, condition: 'ROUTE_EXISTS' },
  ]);
  expect(await maps.distances(shop, [shop, home])).toEqual([undefined, 4200]);
});
