import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();
const { store } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));

const guest = await server.connect();
const { client: ashaClient } = await server.signIn('+919000000001');
const { client: devClient, user: dev } = await server.signIn('+919000000002');

const call = <Result = unknown>(name: string, argument?: unknown, client = ashaClient) =>
  client.request<Result>({ do: 'call', name, argument });

interface GeocodingResult {
  status: string;
  results: { formatted_address: string; geometry: { location: { lat: number; lng: number } } }[];
}

it('geocodes an address and reverse-geocodes its position', async () => {
  const street = town.streets[3]!;
  const home = {
    address: `Flat 4B, 25 ${street.name}`,
    city: town.name,
    state: town.state,
    pincode: street.pincode,
  };
  const found = await call<GeocodingResult>('location-getLatLngFromAddress', home);
  const position = found.results[0]!.geometry.location;
  expect(position).toEqual(housePosition(street, 25));

  const reversed = await call<GeocodingResult>('location-getAddressFromLatLng', position);
  expect(reversed).toMatchObject({
    status: 'OK',
    success: true,
    results: [
      { address_components: expect.arrayContaining([{ long_name: street.pincode, types: ['postal_code'] }]) },
    ],
  });
  expect(reversed.results[0]!.formatted_address).toContain(`25, ${street.name}`);
});

it('returns distances to the vendors that have an address', async () => {
  const [home, market] = [housePosition(town.streets[0]!, 12), housePosition(town.streets[9]!, 12)];
  await merge('features/multiVendor/vendors/market', { vendorAddress: market });
  await merge('features/multiVendor/vendors/nowhere', { name: 'Nowhere' });
  const argument = { ...home, vendors: ['nowhere', 'market', 'gone'] };
  const [meters] = await server.backend.maps.distances(home, [market]);
  expect(await call('location-getVendorDistances', argument, guest)).toEqual({ market: meters! / 1000 });
});

it.each<[what: string, name: string, argument: unknown, expected: object]>([
  [
    'an unknown address',
    'location-getLatLngFromAddress',
    { address: 'Nowhere 1' },
    { status: 'ZERO_RESULTS' },
  ],
  [
    'a position at sea',
    'location-getAddressFromLatLng',
    { lat: 0, lng: 0 },
    { status: 'ZERO_RESULTS', success: false },
  ],
])('returns no results for %s', async (_, name, argument, expected) => {
  expect(await call(name, argument)).toMatchObject(expected);
});

it.each([
  ['over the limit', 'OVER_QUERY_LIMIT'],
  ['no answer', 'UNKNOWN_ERROR'],
  ['known places', 'OK'],
])('returns the status of the maps service: %s', async (answer, status) => {
  const body = new URLSearchParams({ service: 'Places', answer });
  await fetch(`${server.baseUrl}/outbox`, { method: 'POST', body });
  const argument = { address: town.streets[0]!.name };
  expect(await call('location-getLatLngFromAddress', argument)).toMatchObject({ status });
});

it("geocodes a delivery address only for the order's agent, and saves the position", async () => {
  const { name } = town.streets[0]!;
  await merge(`users/${dev.uid}`, { role: 'deliveryAgent' });
  await merge('orders/o1', { orderId: 7, deliveryAgentId: dev.uid, payment: { completed: false } });
  await merge('orders/o2', { orderId: 8, deliveryAgentId: '' });
  const argument = { deliveryAddress: `1 ${name}`, orderId: 7 };
  await expect(call('location-getLatLng', argument)).rejects.toMatchObject({ code: 'denied' });
  expect(await call('location-getLatLng', argument, devClient)).toMatchObject({ status: 'OK' });
  expect(await store.read('orders/o1')).toMatchObject({ deliveryLatLng: housePosition(town.streets[0]!, 1) });
});

it.each([
  ['location-getAddressFromLatLng', { lat: 10, lng: 76 }],
  ['location-getLatLng', { deliveryAddress: 'x', orderId: 8 }],
])('rejects a guest who calls %s', async (name, argument) => {
  await expect(call(name, argument, guest)).rejects.toMatchObject({ code: 'signed-out' });
});

it.each<[string, lat: number, expected: object]>([
  [
    'by its own position',
    10.01,
    { status: 'success', deliverable: true, region: { id: 'north', name: 'North' } },
  ],
  [
    "by its vendor's position, outside the delivery radius",
    9.5,
    { status: 'success', deliverable: false, region: { id: 'south', name: 'South', vendorId: 'vera' } },
  ],
])('finds the nearest region %s', async (_, lat, expected) => {
  const regions = 'features/multiRegion/regions';
  await merge(`${regions}/north`, { name: 'North', active: true, lat: 10, lng: 76 });
  await merge(`${regions}/south`, { name: 'South', active: true, vendorId: 'vera', radiusKm: 20 });
  await merge(`${regions}/closed`, { name: 'Closed', active: false, lat, lng: 76 });
  await merge('features/multiVendor/vendors/vera', { vendorAddress: { lat: 9.8, lng: 76 } });
  const location = { lat, lng: 76 };
  expect(await call('orders-getNearestStoreRegion', { location, regions: [] }, guest)).toEqual(expected);
});

it('lets a guest search for a place and get its position', async () => {
  const [place] = await call<{ placeId: string }[]>('location-suggestPlaces', { query: 'broadw' }, guest);
  const broadway = town.streets.find(({ name }) => name === 'Broadway')!;
  expect(await call('location-getPlacePosition', place, guest)).toEqual(housePosition(broadway, 60));
  expect(await call('location-getPlacePosition', { placeId: 'unknown' }, guest)).toBeNull();
});

const origin = housePosition(town.streets[0]!, 12);

it.each([
  ['a house', housePosition(town.streets[9]!, 12), 'OK'],
  ['the middle of the lake', { lat: 10.00131, lng: 76.25061 }, 'ZERO_RESULTS'],
])('returns the directions status for %s', async (_, destination, status) => {
  expect(await call('location-getDirections', { origin, destination })).toMatchObject({ status });
});

it.each([
  ['signed-out', 'location-getDirections', { origin, destination: origin }, guest],
  ['invalid', 'location-getDirections', { origin, destination: { lat: 91, lng: 0 } }, ashaClient],
  ['invalid', 'location-suggestPlaces', { query: 'x'.repeat(201) }, guest],
  ['invalid', 'location-getPlacePosition', { placeId: '../other?key=' }, guest],
])('rejects with "%s" a bad call of %s', async (code, name, argument, client) => {
  await expect(call(name, argument, client)).rejects.toMatchObject({ code });
});
