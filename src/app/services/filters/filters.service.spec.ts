import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { WithId } from '#domain/cloud/values';
import type { AppliedFilters, Filter } from '#domain/filter/filter';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { TestApp } from '../testing/test-app.ts';
import { buildSearchFilter } from './filtered-list.ts';
import { FiltersService } from './filters.service.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => {
  backend = await BackendProcess.open();
  await backend.put('categories/lamps', { name: 'Lamps "bright"', status: true, sortedAt: new Date() });
  await put('torch', { discountedPrice: 300, filters: { color: ['red'] } });
  await put('candle', { discountedPrice: 0.5, filters: { color: ['white'] } });
  await put('lantern', { discountedPrice: 900, rating: { avgRating: 4.5, totalRatings: 2 } });
});
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

const put = (id: string, extra: object) =>
  backend.put(`products/${id}`, {
    ...{ prodName: id, nameToSearch: id, categories: ['lamps'], brands: ['hill'], discount: 0, status: true },
    ...{ sortedAt: new Date(), ...extra },
  });

const ids = ([products]: [readonly ProductListItem[]]) => products.map(({ id }) => id).join(' ');

const nothingChosen: AppliedFilters = {
  parentFilterObj: { type: 'brands', ids: [] },
  priceRange: { lower: 1, upper: 10_000_000_000_000 },
  discountRange: [0, 100],
  ratingRange: [0, 5],
  adminFilters: [],
  active: true,
};

const color = (...checked: string[]) => ({
  name: 'color',
  active: true,
  values: ['red', 'white'].map(value => ({ value, isChecked: checked.includes(value) })),
});

const noRegion = { regionId: '', vendorId: '' };
const baseFilter =
  'status:true AND ptype:"parent" AND categoryId:"Lamps" AND discountedPrice:0 TO 10000000000000 AND discount:0 TO 100';

it.each([
  ['nothing', {}, noRegion, ''],
  ['stars', { ratingRange: [4, 5] }, noRegion, ' AND rating.avgRating:4 TO 5'],
  ['one brand', { parentFilterObj: { type: 'brands', ids: ['b1'] } }, noRegion, ' AND brands:"b1"'],
  [
    'two brands in a region',
    { parentFilterObj: { type: 'brands', ids: ['b1', 'b2'] } },
    { regionId: 'r1', vendorId: '' },
    ' AND (brands:"b1" OR brands:"b2") AND (categoryRegions:r1 OR brandRegions:r1)',
  ],
  [
    'values of two filters with one name',
    { adminFilters: [color('red'), color('white'), color()] },
    noRegion,
    ' AND (filters.color:"red" OR filters.color:"white")',
  ],
] as const)('builds the search filter for %s', (_, chosen, region, extra) => {
  expect(buildSearchFilter({ ...nothingChosen, ...chosen }, ['categories', 'Lamps'], region)).toBe(
    baseFilter + extra,
  );
});

it('sorts and filters a list, and drops the results of a superseded request', async () => {
  await app.signIn('+911000000005');
  const published: string[] = [];
  TestBed.inject(Bus).on('product:publishProducts', products => published.push(ids([products])));
  const cheapFirst = ['lamps', 'categories', 'discountedPrice', 'asc'] as const;
  await app.request('product:publishProducts', 'filters:sortByAttribute', ...cheapFirst);

  const chosen = { ...nothingChosen, priceRange: { lower: 100, upper: 500 } };
  const filterRequest = (filters: AppliedFilters, page = 0) =>
    [`filters:filterByAttributes`, filters, 'lamps', 'categories', page] as const;
  await app.request('product:publishProducts', ...filterRequest(chosen));
  await put('lantern', { discountedPrice: 10 }); // the sorted list would move
  await app.request('product:productsLimitReached', ...filterRequest(nothingChosen, 1));
  await app.request(
    'product:publishProducts',
    ...filterRequest({ ...nothingChosen, adminFilters: [color('white')] }),
  );

  TestBed.inject(Bus).publish(...filterRequest(nothingChosen));
  await app.request('product:publishProducts', 'filters:sortByAttribute', ...cheapFirst);
  expect(published).toEqual(['candle torch lantern', 'torch', 'candle', 'candle lantern torch']);
});

it('continues a filtered list after another one was opened on top of it', async () => {
  await app.signIn('+911000000005');
  await backend.put('categories/bulbs', { name: 'Bulbs', status: true, sortedAt: new Date() });
  const names = Array.from({ length: 25 }, (_, index) => `bulb-${index}`); // one more than a page
  await Promise.all(names.map(name => put(name, { discountedPrice: 5, categories: ['bulbs'] })));
  const [bulbs, lamps] = [{ ...nothingChosen }, { ...nothingChosen }];
  const request = (...args: Topics['filters:filterByAttributes']) =>
    app.request('product:publishProducts', 'filters:filterByAttributes', ...args);

  await request(bulbs, 'bulbs', 'categories', 0);
  await request(lamps, 'lamps', 'categories', 0);
  const [products] = await request(bulbs, 'bulbs', 'categories', 1);
  expect(products.map(({ id }) => id).sort()).toEqual(names.sort());
});

it('lets admins create, deactivate, rename and delete filters', async () => {
  await app.signIn('+911000000001');
  // The demo data contains other filters.
  const findByName = ([filters]: [readonly WithId<Filter>[]], name: string) =>
    filters.find(filter => filter.name === name);
  const filter = { name: 'size', active: true, values: ['s', 'm'], categories: ['lamps'], brands: [] };
  const created = findByName(
    await app.request('filters:publishAllFilters', 'filters:saveFilter', filter),
    'size',
  )!;
  expect(created).toEqual({ id: expect.any(String), ...filter });

  await app.request(
    'filters:singleFilterActiveChanged',
    'filters:toggleSingleFilterActive',
    false,
    created.id,
  );
  const active = await app.request('filters:publishAllActiveFilters', 'filters:getAllActiveFilters');
  expect(findByName(active, 'size')).toBeUndefined();

  const renamed = await app.request('filters:publishAllFilters', 'filters:saveFilter', {
    ...created,
    name: 'fit',
  });
  expect([findByName(renamed, 'size'), findByName(renamed, 'fit')]).toEqual([
    undefined,
    { ...created, name: 'fit' },
  ]);
  const remaining = await app.request('filters:publishAllFilters', 'filters:deleteFilter', created.id);
  expect(findByName(remaining, 'fit')).toBeUndefined();

  await app.request('filters:filtersActiveChanged', 'filters:toggleFiltersActive', true);
  expect(await TestBed.inject(FiltersService).readStatus()).toMatchObject({ active: true });
});
