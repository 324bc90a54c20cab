import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { builtInEnvironment } from '#domain/config/environment';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, shopProductsLimit: 2 };
});

/** Later than every timestamp in the demo data. */
let clock = new Date('2100-01-01').getTime();
const put = (id: string, category: string, fields: Partial<Product> = {}) =>
  backend.put(`products/${id}`, {
    prodName: id,
    status: true,
    categories: [category],
    brands: [],
    sortedAt: new Date(clock++),
    ...fields,
  });

const ids = (products: readonly ProductListItem[]) => products.map(({ id }) => id).join(' ');

it('paginates active products, newest first, and reports the end of the list', async () => {
  for (const id of ['oats', 'rice', 'millet', 'wheat']) await put(id, 'grains');
  await put('barley', 'grains', { status: false });

  const [first] = await app.request('product:publishProducts', 'product:getProducts', 'grains', 'categories');
  expect(ids(first)).toBe('wheat millet');
  const [both] = await app.request(
    'product:publishProducts',
    'product:loadMoreProducts',
    'grains',
    'categories',
  );
  expect(ids(both)).toBe('wheat millet rice oats');
  await app.request('product:productsLimitReached', 'product:loadMoreProducts', 'grains', 'categories');
});

it('updates an empty list when its first product is added', async () => {
  await app.request('product:noProductAvailable', 'product:getProducts', 'teas', 'categories');
  const arrived = app.next('product:publishProducts');
  await put('assam', 'teas');
  expect(ids((await arrived)[0])).toBe('assam');
});

it('pages the admin list in both directions and keeps the current page live', async () => {
  await app.signIn('+911000000001');
  const loadPage = async (request: 'getProductsFor' | 'loadMoreProductsFor' | 'loadPreviousProductsFor') =>
    ids((await app.request('product:publishProductsForAdminProducts', `product:${request}AdminProducts`))[0]);

  const count = await app.request(
    'product:publishAnalyticsProductsCount',
    'product:getAnalyticsProductsCount',
  );
  expect(count).toEqual([expect.any(Number)]);
  const oldest = { sortedAt: new Date(clock) };
  for (const id of ['soap', 'salt', 'sago']) await put(id, 'things', { status: false });
  expect(await loadPage('getProductsFor')).toBe('sago salt');
  expect(await loadPage('loadMoreProductsFor')).toMatch(/^soap/);
  const changed = app.next('product:publishProductsForAdminProducts');
  await put('sago', 'things'); // not on this page
  await put('soap', 'things', { prodName: 'Soap', ...oldest });
  expect((await changed)[0][0]?.data.prodName).toBe('Soap');
  expect(await loadPage('loadPreviousProductsFor')).toBe('sago salt');
  await app.request(
    'product:previousProductsForAdminProductsLimitReached',
    'product:loadPreviousProductsForAdminProducts',
  );
});

it('shows vendors only their own products', async () => {
  await put('saffron', 'spices', { vendorId: 'demo-vendor', status: false });
  await put('cumin', 'spices', { vendorId: 'another' });
  await app.signIn('+911000000004');
  const [own] = await app.request(
    'product:publishProductsForAdminProducts',
    'product:getProductsForAdminProducts',
  );
  expect(own.map(({ data }) => data.vendorId)).toEqual(['demo-vendor', 'demo-vendor']);
});

it('ignores the end of the previous list when it arrives after another list was opened', async () => {
  for (const id of ['salt', 'pepper']) await put(id, 'seasoning');
  await app.request('product:publishProducts', 'product:getProducts', 'seasoning', 'categories');
  const bus = TestBed.inject(Bus);
  const onEnd = vi.fn();
  bus.on('product:productsLimitReached', onEnd);
  bus.publish('product:loadMoreProducts', 'seasoning', 'categories');
  await app.request('product:publishProducts', 'product:getProducts', 'fruit', 'categories');
  await app.request('product:publishProducts', 'product:loadMoreProducts', 'fruit', 'categories');
  expect(onEnd).not.toHaveBeenCalled();
});

it('loads the list of the page below after the one on top of it was left', async () => {
  const bus = TestBed.inject(Bus);
  await app.request('product:noProductAvailable', 'product:getProducts', 'soups', 'categories');
  const loaded = app.next('product:publishProducts');
  bus.publish('product:getProducts', 'fruit', 'categories');
  bus.publish('product:removeSusbcriptions', 'soups');
  expect((await loaded)[0]).toHaveLength(2);
});
