import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { builtInEnvironment } from '#domain/config/environment';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { ConfigService } from '#app/platform/config/config.service';
import { TestApp } from '../testing/test-app.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, shopProductsLimit: 2 };
});

/** Later than everything in the demo shop. */
let clock = new Date('2100-01-01').getTime();
const put = (id: string, category: string, fields: Partial<Product> = {}) =>
  shop.put(`products/${id}`, {
    prodName: id,
    status: true,
    categories: [category],
    brands: [],
    sortedAt: new Date(clock++),
    ...fields,
  });

const ids = (products: readonly ProductListItem[]) => products.map(({ id }) => id).join(' ');

it('lists what is on offer page by page, the newest first, until nothing follows', async () => {
  for (const id of ['oats', 'rice', 'millet', 'wheat']) await put(id, 'grains');
  await put('barley', 'grains', { status: false });

  const [first] = await phone.ask('product:publishProducts', 'product:getProducts', 'grains', 'categories');
  expect(ids(first)).toBe('wheat millet');
  const [both] = await phone.ask(
    'product:publishProducts',
    'product:loadMoreProducts',
    'grains',
    'categories',
  );
  expect(ids(both)).toBe('wheat millet rice oats');
  await phone.ask('product:productsLimitReached', 'product:loadMoreProducts', 'grains', 'categories');
});

it('shows the first products of an empty list as soon as they are there', async () => {
  await phone.ask('product:noProductAvailable', 'product:getProducts', 'teas', 'categories');
  const arrived = phone.next('product:publishProducts');
  await put('assam', 'teas');
  expect(ids((await arrived)[0])).toBe('assam');
});

it('keeps the administrator’s page in view while it changes, and turns both ways', async () => {
  await phone.signIn('+911000000001');
  const turn = async (request: 'getProductsFor' | 'loadMoreProductsFor' | 'loadPreviousProductsFor') =>
    ids((await phone.ask('product:publishProductsForAdminProducts', `product:${request}AdminProducts`))[0]);

  const count = await phone.ask('product:publishAnalyticsProductsCount', 'product:getAnalyticsProductsCount');
  expect(count).toEqual([expect.any(Number)]);
  const oldest = { sortedAt: new Date(clock) };
  for (const id of ['soap', 'salt', 'sago']) await put(id, 'things', { status: false });
  expect(await turn('getProductsFor')).toBe('sago salt');
  expect(await turn('loadMoreProductsFor')).toMatch(/^soap/);
  const changed = phone.next('product:publishProductsForAdminProducts');
  await put('sago', 'things'); // not on this page
  await put('soap', 'things', { prodName: 'Soap', ...oldest });
  expect((await changed)[0][0]?.data.prodName).toBe('Soap');
  expect(await turn('loadPreviousProductsFor')).toBe('sago salt');
  await phone.ask(
    'product:previousProductsForAdminProductsLimitReached',
    'product:loadPreviousProductsForAdminProducts',
  );
});

it('shows vendors their own products alone', async () => {
  await put('saffron', 'spices', { vendorId: 'demo-vendor', status: false });
  await put('cumin', 'spices', { vendorId: 'another' });
  await phone.signIn('+911000000004');
  const [own] = await phone.ask(
    'product:publishProductsForAdminProducts',
    'product:getProductsForAdminProducts',
  );
  expect(own.map(({ data }) => data.vendorId)).toEqual(['demo-vendor', 'demo-vendor']);
});
