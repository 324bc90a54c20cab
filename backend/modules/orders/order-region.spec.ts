import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { startTestServer } from '#backend/testing/start-test-server';
import { homeAddress, TestShopper, type OrderInput } from './testing/test-shopper.ts';

const server = await startTestServer();
const { store } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));

const regions = 'features/multiRegion/regions';
const shop: Record<string, object> = {
  'settings/environment': { multiRegion: true },
  'settings/store': { storeAddress: { address: 'Market Road' } },
  'features/delivery': { isAllowAllPincodes: true, defaultDeliveryAmt: '0', isStorePickup: true },
  [`${regions}/city`]: { name: 'City', active: true, pincodes: [1, 2], lat: 10, lng: 76, radiusKm: 5 },
  [`${regions}/east`]: { name: 'East', active: true, pincodes: [2, 3], lat: 10, lng: 77, vendorId: 'eva' },
  [`${regions}/old`]: { name: 'Old', active: false, pincodes: [4] },
  'categories/fish': { name: 'Fish', regionId: ['city'] },
  'categories/fish/subcategories/shellfish': { name: 'Shellfish' },
  'categories/drinks': { name: 'Drinks', regionId: ['city', 'east'] },
  'categories/new': { name: 'New', regionId: [] },
  'brands/harbour': { name: 'Harbour', regionId: ['east'] },
};
for (const [path, data] of Object.entries(shop)) await merge(path, data);
const products = {
  prawns: { categories: ['shellfish'] },
  tea: { categories: ['drinks'] },
  cod: { categories: ['new'], brands: ['harbour'] },
  novelty: { categories: ['new'] },
};
for (const [id, groups] of Object.entries(products))
  await merge(`products/${id}`, {
    ...{ prodName: id, prodDesc: '', prodPrice: 10, productQty: '', gst: 0, status: true, brands: [] },
    ...groups,
  });

const { client, user } = await server.signIn('+919000000001');
await merge(`users/${user.uid}`, { name: 'Asha', wallet: { balance: 0, cashback: 0 } });
const asha = new TestShopper(client, user.uid);
const all = Object.keys(products);

it.each<[string, settings: object, address: object | undefined, regionId: string | undefined, string[]]>([
  ['a shop without regions', { active: false }, { pincode: '9' }, 'city', []],
  ['one region', {}, { pincode: '1' }, 'east', ['cod', 'novelty']],
  ['two regions at the same address', {}, { pincode: '2' }, undefined, ['novelty']],
  ['an address in no region', {}, { pincode: '4' }, 'city', all],
  ['an address without a pincode', {}, { pincode: ' ' }, 'east', ['prawns', 'novelty']],
  ['no address', {}, undefined, 'east', ['prawns', 'novelty']],
  ['neither address nor region', {}, undefined, undefined, []],
  ['a region that was switched off', {}, undefined, 'old', []],
  ['the nearest store', { regionType: 'area' }, { lat: 10, lng: 76.9 }, 'city', ['prawns', 'novelty']],
  ['a place outside the radius', { regionType: 'area' }, { lat: 10, lng: 76.4 }, 'city', all],
  ['an unknown place', { regionType: 'area' }, { pincode: '1', lat: null }, 'east', ['prawns', 'novelty']],
])('finds what is not available with %s', async (_, settings, address, regionId, missing) => {
  await merge('features/multiRegion', { active: true, regionType: 'pincodes', ...settings });
  const cart = all.map(productId => ({ productId, quantity: 1 }));
  const argument = { products: cart, ...(address && { address }), ...(regionId && { regionId }) };
  expect(await asha.call('orders-findProductsNotInRegion', argument)).toEqual(missing);
});

const inCity = { fields: { regionId: 'city' } };
it.each<[string, pincode: string, input: OrderInput, region: object]>([
  ['the chosen region', '2', inCity, { region: 'City', regionId: 'city' }],
  ['the chosen region of a pickup', '3', { ...inCity, pickupCharges: 0 }, { regionId: 'city' }],
  ['the only region of the address', '3', inCity, { regionId: 'east', vendorId: 'eva' }],
  ['no region if it could be two', '2', {}, { region: '', vendorId: '' }],
])('books an order on %s', async (_, pincode, input, region) => {
  await merge('features/multiRegion', { active: true, regionType: 'pincodes' });
  const order = await asha.order({ items: [['tea', 1]], address: { ...homeAddress, pincode }, ...input });
  expect(await asha.place(order)).toMatchObject(region);
});
