import { getDebugNode } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { AppliedFilters, ShopFilterSelection } from '#domain/filter/filter';
import { NavController, Platform } from '#app/platform/ionic';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { productWith } from '#testing/product';
import type { Topic } from '#app/bus/bus';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { BrandsService } from '#app/services/brands/brands.service';
import { Categories } from '#app/services/product/categories';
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
const openFilterModal = vi.fn<() => Promise<ShopFilterSelection | undefined>>();

async function open(state: object, options: ScreenOptions = {}) {
  const screen = await openScreen(ShopPage, {
    stored: { uid: 'u1', userRole: 'user' },
    state,
    ...options,
    providers: [
      { provide: BrandsService, useValue: { getBrandData: read } },
      {
        provide: Categories,
        useValue: { getCategoryData: read, getSubcategoryData: (_: string, id: string) => read(id) },
      },
      { provide: ModalPages, useValue: { open: openFilterModal } },
    ],
  });
  const products = ['a', 'b'].map(id => ({ id, data: productWith({ prodName: id }) }));
  const requests = (service: string) =>
    screen.published.mock.calls.filter(([topic]) => topic.startsWith(service) && !topic.includes('publish'));
  return { ...screen, products, lastRequest: (service: string) => requests(service).at(-1) };
}

it.each<[object, name: string, introduction: string, hasBar: boolean, request: unknown[]]>([
  [fruit, 'Fruit', 'About fruit', true, ['product:getProducts', 'fruit', 'categories']],
  [citrus, 'Citrus', 'About citrus', true, ['product:getProducts', 'citrus', 'categories']],
  [brand, 'Periyar', 'About b1', true, ['product:getProducts', 'b1', 'brands']],
  [vendor, 'Spice House', '', false, ['product:getProducts', 'v1', 'vendor']],
])('lists the products for the navigation state %o', async (state, name, introduction, hasBar, request) => {
  const { find, emit, lastRequest, page, products } = await open(state);
  expect(lastRequest('product:')).toEqual(request);
  await emit('product:publishProducts', products);
  expect(find('ion-title').textContent.trim()).toBe(name);
  expect(find('app-category-intro').textContent.trim()).toBe(introduction);
  expect(page.querySelectorAll('app-product-card')).toHaveLength(2);
  expect(!!find('ion-chip')).toBe(hasBar);
});

it('shows an empty state with a home button when there are no products', async () => {
  const { find, emit } = await open(fruit);
  await emit('product:noProductAvailable');
  expect(find('ion-content').textContent).toMatch(/SHOP.no_products.*TABS.home/);
  expect(find('ion-chip')).toBeNull();
});

it('requests an empty list again on the next visit', async () => {
  const { emit, page, published } = await open(fruit);
  await emit('product:noProductAvailable');
  published.mockClear();
  (getDebugNode(page)!.componentInstance as ShopPage).ionViewWillEnter();
  expect(published).toHaveBeenCalledWith('product:getProducts', 'fruit', 'categories');
});

it('paginates a sorted list, and keeps its order when it is filtered', async () => {
  const { find, emit, lastRequest, press, products, settled } = await open(citrus);
  await emit('product:publishProducts', products);
  const loadMore = async () => {
    find('ion-infinite-scroll').dispatchEvent(new CustomEvent('ionInfinite'));
    await settled();
  };
  const sheet = vi.spyOn(TestBed.inject(ActionSheets), 'present').mockResolvedValue();
  await press('ion-chip');
  const [popularity, highestPrice] = sheet.mock.calls[0]![0].buttons as { handler: () => void }[];
  highestPrice!.handler();
  expect(lastRequest('filters:')).toEqual([
    'filters:sortByAttribute',
    'citrus',
    'categories',
    'discountedPrice',
    'desc',
  ]);
  await emit('product:publishProducts', products);
  await loadMore();
  expect(lastRequest('filters:')?.[0]).toBe('filters:sortLoadMoreProducts');

  openFilterModal.mockResolvedValue({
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
    sorting: ['discountedPrice', 'desc'],
  } satisfies Partial<AppliedFilters>) as object;
  const filtered = (page: number) => ['filters:filterByAttributes', filters, 'citrus', 'categories', page];
  expect(lastRequest('filters:')).toEqual(filtered(0));
  await emit('product:publishProducts', products);
  await loadMore();
  expect(lastRequest('filters:')).toEqual(filtered(1));
  await emit('requestFailed', 'filters:filterByAttributes');
  await press('ion-content ion-button');
  expect(lastRequest('filters:')).toEqual(filtered(1));

  popularity!.handler();
  expect(lastRequest('filters:')?.[1]).toMatchObject({ active: true, sorting: undefined });
  await emit('product:publishProducts', products);

  openFilterModal.mockResolvedValue({ clearAll: true });
  await press('ion-chip + ion-chip');
  expect(lastRequest('product:')).toEqual(['product:getProducts', 'citrus', 'categories']);
});

it('requires a sign-in to filter', async () => {
  const { emit, press, products } = await open(fruit, { stored: {} });
  await emit('product:publishProducts', products);
  const signIn = vi.spyOn(TestBed.inject(SignInGate), 'openLoginModal').mockResolvedValue();
  openFilterModal.mockClear();
  await press('ion-chip + ion-chip');
  expect([signIn.mock.calls.length, openFilterModal.mock.calls.length]).toEqual([1, 0]);
});

it.each([
  ['list', undefined, 'app-product-grid', '"grid"'],
  ['list', 'grid', 'app-product-list', '"list"'],
  ['grid', undefined, 'app-product-list', '"list"'],
] as const)(
  'with the default view %s and the saved view %s, toggles to %s',
  async (defaultView, stored, selector, savedView) => {
    const { find, emit, press, products } = await open(fruit, {
      environment: { defaultProductView: defaultView },
      stored: stored ? { defaultProductView: stored } : {},
    });
    await emit('product:publishProducts', products);
    await press('ion-chip:last-child');
    expect(find(selector)).not.toBeNull();
    expect(localStorage.getItem('CapacitorStorage.defaultProductView')).toBe(savedView);
  },
);

it.each([
  [fruit, 'shop-categories', ['back', 'tabs']],
  [citrus, 'shop-categories', ['pop']],
  [citrus, 'all-categories', ['back', 'tabs/tabs/all-categories']],
] as const)('goes back from %o, opened from the tab "%s"', async (state, tabsRoute, route) => {
  const navigated = vi.fn<(...route: string[]) => void>();
  const { settled } = await open(state, { stored: { tabsRoute } });
  const navigation = TestBed.inject(NavController);
  Object.assign(navigation, {
    navigateBack: (path: string) => navigated('back', path),
    pop: () => navigated('pop'),
  });
  const register = (_: number, press: (next: () => void) => void) => press(() => undefined);
  TestBed.inject(Platform).backButton.next({ register } as never);
  await settled();
  expect(navigated.mock.calls).toEqual([route]);
});

it('offers a retry when the list fails to load', async () => {
  const { published, find, emit, press } = await open(fruit);
  await emit('requestFailed', 'product:getProducts' satisfies Topic);
  expect(find('ion-content').textContent).toContain('SHARED.retry');
  published.mockClear();
  await press('app-loading-state ion-button');
  expect(published).toHaveBeenCalledWith('product:getProducts', 'fruit', 'categories');
});
