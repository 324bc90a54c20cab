import { TestBed } from '@angular/core/testing';
import { NavController, Platform } from '@ionic/angular';
import type { AppliedFilters, ShopFilterSelection } from '#domain/filter/filter';
import { productWith } from '#testing/product';
import type { Topic } from '#app/bus/bus';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { BrandsService } from '#app/services/brands/brands.service';
import { Categories } from '#app/services/product/categories';
import { SharedService } from '#app/services/shared/shared.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import ShopPage from './shop.page.ts';

const fruit = { categoryId: 'fruit', categoryName: 'Fruit' };
const citrus = {
  categoryId: 'citrus',
  categoryName: 'Citrus',
  subcatParentId: 'fruit',
  subcatParentName: 'Fruit',
};
const brand = { brandId: 'b1', brandName: 'Periyar' };
const vendor = { vendorId: 'v1', vendorName: 'Spice House' };

const read = async (name: string) => ({ description: `About ${name}`, banner: [{ url: `${name}.png` }] });
const choose = vi.fn<() => Promise<ShopFilterSelection | undefined>>();

async function open(state: object, situation: ScreenOptions = {}) {
  const screen = await openScreen(ShopPage, {
    stored: { uid: 'u1', userRole: 'user' },
    state,
    ...situation,
    providers: [
      { provide: BrandsService, useValue: { getBrandData: read } },
      {
        provide: Categories,
        useValue: { getCategoryData: read, getSubcategoryData: (_: string, id: string) => read(id) },
      },
      { provide: ModalPages, useValue: { ask: choose } },
    ],
  });
  const products = ['a', 'b'].map(id => ({ id, data: productWith({ prodName: id }) }));
  const requests = (service: string) =>
    screen.asked.mock.calls.filter(([topic]) => topic.startsWith(service) && !topic.includes('publish'));
  return { ...screen, products, last: (service: string) => requests(service).at(-1) };
}

it.each<[object, name: string, introduction: string, hasBar: boolean, request: unknown[]]>([
  [fruit, 'Fruit', 'About fruit', true, ['product:getProducts', 'fruit', 'categories']],
  [citrus, 'Citrus', 'About citrus', true, ['product:getProducts', 'citrus', 'categories']],
  [brand, 'Periyar', 'About b1', true, ['product:getProducts', 'b1', 'brands']],
  [vendor, 'Spice House', '', false, ['product:getProducts', 'v1', 'vendor']],
])('lists what %o stands for', async (state, name, introduction, hasBar, request) => {
  const { find, hear, last, page, products } = await open(state);
  expect(last('product:')).toEqual(request);
  await hear('product:publishProducts', products);
  expect(find('ion-title').textContent.trim()).toBe(name);
  expect(find('app-shelf-introduction').textContent.trim()).toBe(introduction);
  expect(page.querySelectorAll('app-product-card')).toHaveLength(2);
  expect(!!find('ion-chip')).toBe(hasBar);
});

it('says that there is nothing, and leads on', async () => {
  const { find, hear } = await open(fruit);
  await hear('product:noProductAvailable');
  expect(find('ion-content').textContent).toMatch(/SHOP.no_products.*TABS.home/);
  expect(find('ion-chip')).toBeNull();
});

it('goes on where the list is sorted, and starts it anew when it is filtered', async () => {
  const { find, hear, last, press, products, settled } = await open(citrus);
  await hear('product:publishProducts', products);
  const more = async () => {
    find('ion-infinite-scroll').dispatchEvent(new CustomEvent('ionInfinite'));
    await settled();
  };
  const sheet = vi.spyOn(TestBed.inject(SharedService), 'presentActionSheet').mockResolvedValue();
  await press('ion-chip');
  const button = sheet.mock.calls[0]![0].buttons[1] as { handler: () => void };
  button.handler();
  expect(last('filters:')).toEqual([
    'filters:sortByAttribute',
    'citrus',
    'categories',
    'discountedPrice',
    'desc',
  ]);
  await hear('product:publishProducts', products);
  await more();
  expect(last('filters:')?.[0]).toBe('filters:sortLoadMoreProducts');

  choose.mockResolvedValue({
    clearAll: false,
    parentObj: { type: 'brands', ids: ['b1'] },
    priceRange: { lower: 1, upper: 100 },
    discountRange: [0, 100],
    ratingRange: [0, 5],
    adminFilters: [],
  });
  await press('ion-chip + ion-chip');
  const filters = expect.objectContaining({
    active: true,
    parentFilterObj: { type: 'brands', ids: ['b1'] },
  } satisfies Partial<AppliedFilters>) as object;
  const filtered = (page: number) => ['filters:filterByAttributes', filters, 'Fruit', 'categories', page];
  expect(last('filters:')).toEqual(filtered(0));
  await hear('product:publishProducts', products);
  await more();
  expect(last('filters:')).toEqual(filtered(1));
  await hear('requestFailed', 'filters:filterByAttributes');
  await press('ion-content ion-button');
  expect(last('filters:')).toEqual(filtered(1));

  choose.mockResolvedValue({ clearAll: true });
  await press('ion-chip + ion-chip');
  expect(last('product:')).toEqual(['product:getProducts', 'citrus', 'categories']);
});

it('lets only people filter whom the shop knows', async () => {
  const { hear, press, products } = await open(fruit, { stored: {} });
  await hear('product:publishProducts', products);
  const signIn = vi.spyOn(TestBed.inject(SharedService), 'openLoginModal').mockResolvedValue();
  choose.mockClear();
  await press('ion-chip + ion-chip');
  expect([signIn.mock.calls.length, choose.mock.calls.length]).toEqual([1, 0]);
});

it.each([
  ['list', undefined, 'app-product-grid', '"grid"'],
  ['list', 'grid', 'app-product-list', '"list"'],
  ['grid', undefined, 'app-product-list', '"list"'],
] as const)('in a shop with %s and for who likes %s turns to %s', async (builtIn, stored, shown, kept) => {
  const { find, hear, press, products } = await open(fruit, {
    environment: { defaultProductView: builtIn },
    stored: stored ? { defaultProductView: stored } : {},
  });
  await hear('product:publishProducts', products);
  await press('ion-chip:last-child');
  expect(find(shown)).not.toBeNull();
  expect(localStorage.getItem('CapacitorStorage.defaultProductView')).toBe(kept);
});

it.each([
  [fruit, 'shop-categories', ['back', 'tabs']],
  [citrus, 'shop-categories', ['pop']],
  [citrus, 'all-categories', ['back', 'tabs/tabs/all-categories']],
] as const)('goes back from %o, opened from the tab "%s"', async (state, tabsRoute, way) => {
  const went = vi.fn<(...way: string[]) => void>();
  const { settled } = await open(state, { stored: { tabsRoute } });
  const navigation = TestBed.inject(NavController);
  Object.assign(navigation, { navigateBack: (path: string) => went('back', path), pop: () => went('pop') });
  const register = (_: number, press: (next: () => void) => void) => press(() => undefined);
  TestBed.inject(Platform).backButton.next({ register } as never);
  await settled();
  expect(went.mock.calls).toEqual([way]);
});

it('asks again for a list that did not come', async () => {
  const { asked, find, hear, press } = await open(fruit);
  await hear('requestFailed', 'product:getProducts' satisfies Topic);
  expect(find('ion-content').textContent).toContain('SHARED.retry');
  asked.mockClear();
  await press('app-waiting ion-button');
  expect(asked).toHaveBeenCalledWith('product:getProducts', 'fruit', 'categories');
});
