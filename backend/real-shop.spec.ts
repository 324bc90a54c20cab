import { afterAll, beforeAll, expect, it } from 'vitest';
import type { SignedIn } from '#domain/cloud/protocol';
import { fromWire } from '#domain/cloud/values';
import type { ConnectedServices } from '#domain/config/connected-services';
import type { FirstVisit } from '#domain/page/first-visit';
import type { Address } from '#domain/user/address';
import { newUser } from '#domain/user/new-user';
import { openRealShop, type RealShop } from '#testing/real-shop';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { TestClient } from '#backend/testing/test-client';

/* Everything that the sandbox invents must be gone, and the shop must work without it. */

const OWNER = '+4915112345678';
const CUSTOMER = '+491711234567';
const NEIGHBOR = '+491727654321';

const home: Address = {
  ...{ name: 'Jana Vogt', address: 'Sendlinger Straße 8', city: 'München', state: 'Bayern', stateCode: '' },
  ...{ pincode: '80331', phoneNo: CUSTOMER, createdAt: new Date(0), defaultAddress: true },
  ...{ lat: null, lng: null },
};

let shop: RealShop;
beforeAll(async () => void (shop = await openRealShop()), 120_000);
afterAll(() => shop.close());

const connect = (headers?: Record<string, string>, device?: string) =>
  TestClient.open(`${shop.backend.url.replace('http', 'ws')}/cloud`, headers, device);

async function signUp(phoneNo: string, name: string): Promise<TestShopper> {
  const client = await connect();
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = shop.lastCode(phoneNo);
  const { uid } = await client.request<SignedIn>({ do: 'signInWithCode', verificationId, code });
  await client.write(`users/${uid}`, newUser({ name, email: '', phoneNo, loginMode: 'otp' }, new Date()));
  return new TestShopper(client, uid);
}

it('leads from an empty database to a paid and delivered order', async () => {
  const owner = await signUp(OWNER, 'Sepp Huber');
  await shop.backend.change(`users/${owner.uid}`, { role: 'admin' });
  await owner.write('settings/store', {
    storeName: 'Eisen Huber',
    storePhone: OWNER,
    welcomeMsg: 'Grüß Gott!',
  });
  await owner.write('features/delivery', { defaultDeliveryAmt: '4.9' });
  await owner.write('categories/screws', {
    name: 'Schrauben',
    status: true,
    regionId: [],
    sortedAt: new Date(),
  });
  await owner.write('products/screws-4x40', {
    ...{ prodName: 'Spanplattenschrauben 4 × 40', prodDesc: '', status: true, sortedAt: new Date() },
    ...{ prodPrice: 9.95, discount: 0, gst: 19, categories: ['screws'], brands: [], productQty: '100' },
  });

  const response = await fetch(`${shop.backend.url}/first-visit`);
  const { homePage } = fromWire(await response.json()) as FirstVisit;
  expect(homePage.sections).toMatchObject([
    { widgetType: 'categories', entries: [{ name: 'Schrauben' }] },
    { widgetType: 'product-list', products: [{ id: 'screws-4x40' }] },
  ]);

  const customer = await signUp(CUSTOMER, 'Jana Vogt');
  const { id, orderId } = await customer.place(
    await customer.order({ items: [['screws-4x40', 2]], address: home }),
  );
  const changeStatus = (status: string) => owner.call('orders-changeStatus', { orderId, status, reason: '' });
  await changeStatus('Confirmed');
  const order = await customer.read(`orders/${id}`);
  expect(order).toMatchObject({
    totalAmountToPaid: 24.8,
    deliveryGstObj: { value: 19 },
    payment: { completed: false },
  });
  expect(await customer.call('payments-paymentWithCash', { id, totalAmountToPaid: 24.8 })).toMatchObject({
    status: 'success',
  });
  await changeStatus('Dispatched');
  await changeStatus('Delivered');
  expect(await customer.read(`orders/${id}`)).toMatchObject({
    status: 'Delivered',
    payment: { mode: 'cash', completed: true },
  });
  await expect
    .poll(async () => (await customer.read(`orders/${id}`)).invoice, { timeout: 60_000 })
    .toBeTruthy();
});

it('shows, sends and offers nothing that the sandbox invents', async () => {
  const customer = await signUp(NEIGHBOR, 'Ali Demir');
  expect(await customer.call<ConnectedServices>('settings-getConnectedServices', undefined)).toEqual({
    hasGeocoder: false,
    hasBuiltInMap: false,
    signInProviders: [],
    hasFakeProviders: false,
  });
  expect(await customer.call('payments-getOfferedGateways', undefined)).toEqual([]);
  expect(await customer.call('location-getAddressFromLatLng', { lat: 9.966, lng: 76.242 })).toMatchObject({
    results: [],
  });
  expect(await customer.call('location-suggestPlaces', { query: 'Burgher' })).toEqual([]);
  const munich = { lat: 48.13, lng: 11.57 };
  await expect(
    customer.call('location-getDirections', { origin: munich, destination: munich }),
  ).rejects.toMatchObject({ code: 'unavailable' });
  for (const path of ['/outbox', '/map-tiles/15/23325/15471.svg'])
    expect((await fetch(shop.backend.url + path)).status, path).toBe(404);

  const stored = ['settings', 'payment', 'pages', 'products', 'users'].map(name => shop.backend.list(name));
  expect(JSON.stringify(await Promise.all(stored))).not.toMatch(/Velmora|Fort Kochi|0000 1234/);
  expect(new Set(shop.sentMessages.map(({ to }) => to))).toEqual(new Set([OWNER, CUSTOMER, NEIGHBOR]));
  for (const { text } of shop.sentMessages)
    expect(text).toMatch(/^\d{6} ist dein Anmeldecode für Eisen Huber\./);
});

const cafe = { 'X-Forwarded-For': '198.51.100.7' };
const checkNumber = (client: TestClient, phoneNo: string) =>
  client.request({ do: 'call', name: 'users-checkUserExistenceByPhone', argument: phoneNo });

/** Sends the same requests as the app. */
async function signIn(phoneNo: string, device?: string): Promise<SignedIn> {
  const client = await connect(cafe, device);
  await checkNumber(client, phoneNo);
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  return client.request({ do: 'signInWithCode', verificationId, code: shop.lastCode(phoneNo) });
}

it('lets a whole class sign in at the same address within a minute', async () => {
  await Promise.all(Array.from({ length: 35 }, (_, index) => signIn(`+4915100000${100 + index}`)));
});

it('lets customers sign in again on their phone after a stranger at its address has checked many numbers', async () => {
  const { device } = await signIn(CUSTOMER);
  const stranger = await connect(cafe);
  const checks = Array.from({ length: 101 }, () => checkNumber(stranger, CUSTOMER));
  await expect(Promise.all(checks)).rejects.toMatchObject({ code: 'too-many' });
  expect(await signIn(CUSTOMER, device)).toMatchObject({ device: expect.any(String) });
});
