import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { ProductService } from '../product/product.service.ts';
import { TestApp } from '../testing/test-app.ts';

const [administrator, vendor, asha] = ['+911000000001', '+911000000004', '+911000000005'];
let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => {
  shop = await BackendProcess.open();
  for (let number = 0; number < 30; number++)
    await put(`lantern${number}`, { vendorId: number < 3 ? 'demo-vendor' : '', status: number > 0 });
}, 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
});

const put = (id: string, more: object) =>
  shop.put(`products/${id}`, {
    prodName: `Paper lantern ${id}`,
    nameToSearch: `paper lantern ${id}`,
    categories: ['lamps'],
    brands: [],
    sortedAt: new Date(),
    ...more,
  });

const ids = (products: readonly ProductListItem[]) => products.map(({ id }) => id);

const forShoppers = 'search-engine:alogoliaSearchProducts';
const results = 'search-engine:productSearchResults';

it('finds page after page, and notes what somebody was looking for', async () => {
  const uid = await phone.signIn(asha);
  const add = vi.spyOn(phone.documents, 'add');
  const [first] = await phone.ask(results, forShoppers, 'latnern', 0, 'new_search');
  const [both] = await phone.ask(results, forShoppers, 'latnern', 1, 'existing_search');
  expect([first.length, new Set(ids(both)).size]).toEqual([24, 29]);
  await phone.ask('search-engine:noMoreSearchProducts', forShoppers, 'latnern', 2, 'existing_search');
  await phone.ask('search-engine:noSearchProductsAvailable', forShoppers, 'xylophonists', 0, 'new_search');

  await Promise.all(add.mock.results.map(({ value }) => value));
  const entry = (value: string) => [
    `users/${uid}/analytics/search/data`,
    { value, searchedAt: expect.any(Date), source: 'app' },
  ];
  expect(add.mock.calls).toEqual(['latnern', 'latnern', 'latnern', 'xylophonists'].map(entry));
});

it('forgets a search that another one has overtaken', async () => {
  await phone.signIn(asha);
  const told: string[][] = [];
  TestBed.inject(Bus).on(results, products => told.push(ids(products)));
  TestBed.inject(Bus).publish(forShoppers, 'lantern', 0, 'new_search');
  await phone.ask(results, forShoppers, 'lantern7', 0, 'new_search');
  expect(told).toEqual([['lantern7']]);
});

it('renews a key that the shop refuses', async () => {
  await phone.signIn(asha);
  const store = TestBed.inject(LocalStore);
  await vi.waitFor(async () => expect(await store.get('searchKey')).toBeDefined());
  await store.set('searchKey', { key: 'of another shop', createdAt: new Date() });
  const [found] = await phone.ask(results, forShoppers, 'lantern7', 0, 'new_search');
  expect(ids(found)).toEqual(['lantern7']);
});

it.each([
  [administrator, ['lantern0'], undefined],
  [vendor, ['lantern0'], undefined],
  [asha, [], expect.anything()],
])(
  'finds for %s their own, and leaves the next person no more than a shopper may see',
  async (who, own, left) => {
    await phone.signIn(who);
    const request = 'search-engine:alogoliaSearchProductsForAdmin';
    const answer = own.length
      ? 'product:publishProductsForAdminProducts'
      : 'search-engine:noAdminSearchProductsAvailable';
    const [found = []] = await phone.ask(answer, request, 'lantern0', 0, 'new_search');
    expect(ids(found)).toEqual(own);
    await phone.ask('auth:logoutSuccess', 'auth:logout');
    expect(await TestBed.inject(LocalStore).get('searchKey')).toEqual(left);
  },
);

it('lets guests search where the shop allows it', async () => {
  const config = TestBed.inject(ConfigService);
  const guestFinds = async () => {
    const answered = vi.fn();
    const stops = (['requestFailed', results] as const).map(topic => TestBed.inject(Bus).on(topic, answered));
    TestBed.inject(Bus).publish(forShoppers, 'lantern7', 0, 'new_search');
    await vi.waitFor(() => expect(answered).toHaveBeenCalled());
    stops.forEach(stop => stop());
    return Array.isArray(answered.mock.lastCall![0]);
  };
  expect(await guestFinds()).toBe(false);
  config.environment = { ...config.environment, openAlgoliaSearch: true };
  expect(await guestFinds()).toBe(true);
});

it('finds products by the beginning of their name, whether they are on offer or not', async () => {
  await phone.signIn(administrator);
  const [found] = await phone.ask(
    'best-sellers:publishProductsForBestSellers',
    'search-engine:searchProductForBestSellers',
    'Paper Lantern lantern0',
  );
  expect(found.map(({ id, isAdded }) => [id, isAdded])).toEqual([['lantern0', false]]);
});

it('finds products like one, but never itself', async () => {
  await phone.signIn(asha);
  await phone.ask(results, forShoppers, 'lantern7', 0, 'new_search');
  const product = (await phone.documents.read<Product>('products/lantern7'))!;
  const similar = await TestBed.inject(ProductService).getSimilarProducts(product, 'lantern7');
  expect(similar).toHaveLength(23);
  expect(similar.map(({ id }) => id)).not.toContain('lantern7');
});
