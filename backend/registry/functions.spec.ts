import { expect, it } from 'vitest';
import type { ProductSearchResult, ProductSearchRequest } from '#domain/search/product-search';
import type { User } from '#domain/user/user';
import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { startTestServer } from '#backend/testing/start-test-server';

const shop = await startTestServer();
const { store } = shop.backend;
const put = (path: string, data: object) => store.transaction(tx => tx.merge(path, data));

const guest = await shop.connect();
const { phone: ashas, person: asha } = await shop.signIn('+919000000001');
const { phone: devs, person: dev } = await shop.signIn('+919000000002');
await put(`users/${asha.uid}`, { phoneNo: '+919000000001', loginMode: 'otp' });

const call = <Answer = unknown>(name: string, argument?: unknown, phone = ashas) =>
  phone.ask<Answer>({ do: 'call', name, argument });

const known = 'users-checkUserExistenceByPhone';

it.each<[what: string, phoneNo: string, people: Partial<User>[], answer: object]>([
  ['nobody', '+919000000010', [], { isExist: false }],
  ['somebody who proved the number', '+919000000001', [], { isExist: true, mode: 'otp' }],
  [
    'the same, whoever else types the number in',
    '+919000000001',
    [{ loginMode: 'google' }],
    { isExist: true, mode: 'otp' },
  ],
  [
    'staff whom the back office wrote down',
    '+919000000011',
    [{ loginMode: 'otp', role: 'admin' }],
    { isExist: true, mode: 'otp' },
  ],
])('finds %s by the phone number', async (_, phoneNo, people, answer) => {
  for (const [place, person] of people.entries())
    await put(`users/${phoneNo}-${place}`, { ...person, phoneNo });
  expect(await call(known, phoneNo, guest)).toEqual(answer);
});

it('tells how somebody signs in who only typed a number in, unless two did', async () => {
  const phoneNo = '+919000000012';
  for (const [uid, loginMode] of Object.entries({ u1: 'google', u2: 'apple' })) {
    await put(`accounts/${uid}`, { displayName: '' });
    await put(`users/${uid}`, { phoneNo, loginMode });
    expect(await call(known, phoneNo, guest)).toEqual(
      uid === 'u1' ? { isExist: true, mode: 'google' } : { isExist: false },
    );
  }
});

it('does not let anybody try out all numbers', async () => {
  const real = await startTestServer({ texts: { url: 'http://localhost:9', body: '' } });
  const phone = await real.connect();
  const tries = Array.from({ length: 25 }, (_, number) => call(known, `+9190000001${10 + number}`, phone));
  const outcomes = await Promise.allSettled(tries);
  expect(outcomes.filter(({ status }) => status === 'fulfilled')).toHaveLength(20);
});

it('makes one invitation for each person', async () => {
  const name = 'users-generateReferralLinkForSingleUser';
  const answer = { status: true, referralLink: expect.stringMatching(`/${asha.uid}/$`) };
  expect(await call(name, asha.uid)).toEqual(answer);
  expect(await call(name, asha.uid)).toEqual(answer);
  expect(await store.read(`users/${asha.uid}`)).toMatchObject({ referralLink: answer.referralLink });
  await expect(call(name, dev.uid)).rejects.toMatchObject({ code: 'denied' });
});

interface Geocoded {
  status: string;
  results: { formatted_address: string; geometry: { location: { lat: number; lng: number } } }[];
}

it('finds the pin of an address, and the address of a pin', async () => {
  const street = town.streets[3]!;
  const home = {
    address: `Flat 4B, 25 ${street.name}`,
    city: town.name,
    state: town.state,
    pincode: street.pincode,
  };
  const found = await call<Geocoded>('location-getLatLngFromAddress', home);
  const pin = found.results[0]!.geometry.location;
  expect(pin).toEqual(houseAt(street, 25));

  const back = await call<Geocoded>('location-getAddressFromLatLng', pin);
  expect(back).toMatchObject({
    status: 'OK',
    success: true,
    results: [
      { address_components: expect.arrayContaining([{ long_name: street.pincode, types: ['postal_code'] }]) },
    ],
  });
  expect(back.results[0]!.formatted_address).toContain(`25, ${street.name}`);
});

it('measures the way to the vendors that have an address', async () => {
  const [home, market] = [houseAt(town.streets[0]!, 12), houseAt(town.streets[9]!, 12)];
  await put('features/multiVendor/vendors/market', { vendorAddress: market });
  await put('features/multiVendor/vendors/nowhere', { name: 'Nowhere' });
  const question = { ...home, vendors: ['nowhere', 'market', 'gone'] };
  const [metres] = await shop.backend.places.distances(home, [market]);
  expect(await call('location-getVendorDistances', question, guest)).toEqual({ market: metres! / 1000 });
});

it.each<[what: string, name: string, argument: unknown, answer: object]>([
  [
    'an unknown address',
    'location-getLatLngFromAddress',
    { address: 'Nowhere 1' },
    { status: 'ZERO_RESULTS' },
  ],
  [
    'a place far out at sea',
    'location-getAddressFromLatLng',
    { lat: 0, lng: 0 },
    { status: 'ZERO_RESULTS', success: false },
  ],
  ['the start of the app, cart', 'cart-getUpdatedCartProducts', '', {}],
  ['the start of the app, order', 'orders-getOrderPaymentDetails', undefined, {}],
])('answers %s', async (_, name, argument, answer) => {
  expect(await call(name, argument)).toMatchObject(answer);
});

it.each([
  ['over the limit', 'OVER_QUERY_LIMIT'],
  ['no answer', 'UNKNOWN_ERROR'],
  ['known places', 'OK'],
])('passes on what the maps service answers: %s', async (answer, status) => {
  const body = new URLSearchParams({ service: 'Places', answer });
  await fetch(`${shop.address}/outbox`, { method: 'POST', body });
  const argument = { address: town.streets[0]!.name };
  expect(await call('location-getLatLngFromAddress', argument)).toMatchObject({ status });
});

it('shows the way to the agent of the order alone, and keeps it in the order', async () => {
  const { name } = town.streets[0]!;
  await put(`users/${dev.uid}`, { role: 'deliveryAgent' });
  await put('orders/o1', { orderId: 7, deliveryAgentId: dev.uid });
  await put('orders/o2', { orderId: 8, deliveryAgentId: '' });
  const argument = { deliveryAddress: `1 ${name}`, orderId: 7 };
  await expect(call('location-getLatLng', argument)).rejects.toMatchObject({ code: 'denied' });
  expect(await call('location-getLatLng', argument, devs)).toMatchObject({ status: 'OK' });
  expect(await store.read('orders/o1')).toMatchObject({ deliveryLatLng: houseAt(town.streets[0]!, 1) });
});

it('lets people ask for prices once, and for themselves alone', async () => {
  const name = 'products-sendPriceRequest';
  expect(await call(name, asha.uid)).toEqual({ status: 'sent' });
  expect(await call(name, asha.uid)).toEqual({ status: 'already_sent' });
  expect(await store.read(`priceRequests/${asha.uid}`)).toMatchObject({
    phoneNo: '+919000000001',
    active: false,
  });
  await expect(call(name, dev.uid)).rejects.toMatchObject({ code: 'denied' });
});

it.each([
  ['location-getAddressFromLatLng', { lat: 10, lng: 76 }, 'signed-out'],
  ['location-getLatLng', { deliveryAddress: 'x', orderId: 8 }, 'signed-out'],
  [known, { $gt: '' }, 'invalid'],
  ['users-deleteEverybody', null, 'not-found'],
  ['toString', null, 'not-found'],
])('refuses a guest who calls %s', async (name, argument, code) => {
  await expect(call(name, argument, guest)).rejects.toMatchObject({ code });
});

it('lets a search key find what its holder may see at the moment', async () => {
  await put('products/offered', { prodName: 'Lamp', status: true });
  await put('products/hidden', { prodName: 'Lamp', status: false });
  const token = await ashas.ask<string>({ do: 'identityToken' });
  const answer = await fetch(`${shop.address}/search-getSearchKey/`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  const { key } = (await answer.json()) as { key: string };
  const found = async (key: string) => {
    const argument: ProductSearchRequest = { key, page: 0, text: 'lamp' };
    return (await call<ProductSearchResult>('search-findProducts', argument, guest)).products.length;
  };

  expect(await found(key)).toBe(1);
  await put(`users/${asha.uid}`, { role: 'admin' });
  expect(await found(key)).toBe(2);
  await put(`users/${asha.uid}`, { role: 'user', active: false });
  for (const refused of [key, `${key}0`, token, ''])
    await expect(found(refused)).rejects.toMatchObject({ code: 'denied' });
});

it.each<[string, lat: number, answer: object]>([
  [
    'at its own shop',
    10.01,
    { status: 'success', deliverable: true, region: { id: 'north', name: 'North' } },
  ],
  [
    "at its vendor's, which is too far away",
    9.5,
    { status: 'success', deliverable: false, region: { id: 'south', name: 'South', vendorId: 'vera' } },
  ],
])('finds the nearest region %s', async (_, lat, answer) => {
  const regions = 'features/multiRegion/regions';
  await put(`${regions}/north`, { name: 'North', active: true, lat: 10, lng: 76 });
  await put(`${regions}/south`, { name: 'South', active: true, vendorId: 'vera', radiusKm: 20 });
  await put(`${regions}/closed`, { name: 'Closed', active: false, lat, lng: 76 });
  await put('features/multiVendor/vendors/vera', { vendorAddress: { lat: 9.8, lng: 76 } });
  const location = { lat, lng: 76 };
  expect(await call('orders-getNearestStoreRegion', { location, regions: [] }, guest)).toEqual(answer);
});
