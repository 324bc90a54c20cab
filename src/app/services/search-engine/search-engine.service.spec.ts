import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { ProductService } from '../product/product.service.ts';
import { TestApp } from '../testing/test-app.ts';

const [administrator, vendor, asha] = ['+911000000001', '+911000000004', '+911000000005'];
let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => {
  backend = await BackendProcess.open();
  for (let number = 0; number < 30; number++)
    await put(`lantern${number}`, { vendorId: number < 3 ? 'demo-vendor' : '', status: number > 0 });
});
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

const put = (id: string, fields: object) =>
  backend.put(`products/${id}`, {
    prodName: `Paper lantern ${id}`,
    nameToSearch: `paper lantern ${id}`,
    categories: ['lamps'],
    brands: [],
    sortedAt: new Date(),
    ...fields,
  });

const ids = (products: readonly ProductListItem[]) => products.map(({ id }) => id);

const searchTopic = 'search-engine:alogoliaSearchProducts';
const resultsTopic = 'search-engine:productSearchResults';

it('paginates results and records the search terms', async () => {
  const uid = await app.signIn(asha);
  const add = vi.spyOn(app.documents, 'add');
  const [first] = await app.request(resultsTopic, searchTopic, 'latnern', 0, 'new_search');
  const [both] = await app.request(resultsTopic, searchTopic, 'latnern', 1, 'existing_search');
  expect([first.length, new Set(ids(both)).size]).toEqual([24, 29]);
  await app.request('search-engine:noMoreSearchProducts', searchTopic, 'latnern', 2, 'existing_search');
  await app.request('search-engine:noSearchProductsAvailable', searchTopic, 'xylophonists', 0, 'new_search');

  await Promise.all(add.mock.results.map(({ value }) => value));
  const entry = (value: string) => [
    `users/${uid}/analytics/search/data`,
    { value, searchedAt: expect.any(Date), source: 'app' },
  ];
  expect(add.mock.calls).toEqual(['latnern', 'latnern', 'latnern', 'xylophonists'].map(entry));
});

it('drops the results of a superseded search', async () => {
  await app.signIn(asha);
  const published: string[][] = [];
  TestBed.inject(Bus).on(resultsTopic, products => published.push(ids(products)));
  TestBed.inject(Bus).publish(searchTopic, 'lantern', 0, 'new_search');
  await app.request(resultsTopic, searchTopic, 'lantern7', 0, 'new_search');
  expect(published).toEqual([['lantern7']]);
});

it('replaces a search key that the server rejects', async () => {
  await app.signIn(asha);
  const store = TestBed.inject(LocalStore);
  await vi.waitFor(async () => expect(await store.get('searchKey')).toBeDefined());
  await store.set('searchKey', { key: 'of another shop', createdAt: new Date() });
  const [found] = await app.request(resultsTopic, searchTopic, 'lantern7', 0, 'new_search');
  expect(ids(found)).toEqual(['lantern7']);
});

it.each([
  [administrator, ['lantern0'], undefined],
  [vendor, ['lantern0'], undefined],
  [asha, [], expect.anything()],
])(
  'limits the admin search of %s by role, and keeps only a customer search key after sign-out',
  async (phoneNo, expectedIds, keyAfterSignOut) => {
    await app.signIn(phoneNo);
    const request = 'search-engine:alogoliaSearchProductsForAdmin';
    const responseTopic = expectedIds.length
      ? 'product:publishProductsForAdminProducts'
      : 'search-engine:noAdminSearchProductsAvailable';
    const [found = []] = await app.request(responseTopic, request, 'lantern0', 0, 'new_search');
    expect(ids(found)).toEqual(expectedIds);
    await app.request('auth:logoutSuccess', 'auth:logout');
    expect(await TestBed.inject(LocalStore).get('searchKey')).toEqual(keyAfterSignOut);
  },
);

it('lets guests search only if guest search is enabled', async () => {
  const config = TestBed.inject(ConfigService);
  const canGuestSearch = async () => {
    const listener = vi.fn();
    const stops = (['requestFailed', resultsTopic] as const).map(topic =>
      TestBed.inject(Bus).on(topic, listener),
    );
    TestBed.inject(Bus).publish(searchTopic, 'lantern7', 0, 'new_search');
    await vi.waitFor(() => expect(listener).toHaveBeenCalled());
    stops.forEach(stop => stop());
    return Array.isArray(listener.mock.lastCall![0]);
  };
  expect(await canGuestSearch()).toBe(false);
  config.environment = { ...config.environment, openAlgoliaSearch: true };
  expect(await canGuestSearch()).toBe(true);
});

it('finds products by name prefix, including inactive ones', async () => {
  await app.signIn(administrator);
  const [found] = await app.request(
    'best-sellers:publishProductsForBestSellers',
    'search-engine:searchProductForBestSellers',
    'Paper Lantern lantern0',
  );
  expect(found.map(({ id, isAdded }) => [id, isAdded])).toEqual([['lantern0', false]]);
});

it('finds similar products, excluding the product itself', async () => {
  await app.signIn(asha);
  await app.request(resultsTopic, searchTopic, 'lantern7', 0, 'new_search');
  const product = (await app.documents.read('products/lantern7'))!;
  const similar = await TestBed.inject(ProductService).getSimilarProducts(product, 'lantern7');
  expect(similar).toHaveLength(23);
  expect(similar.map(({ id }) => id)).not.toContain('lantern7');
});
