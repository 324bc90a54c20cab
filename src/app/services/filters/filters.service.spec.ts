import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { WithId } from '#domain/cloud/values';
import type { AppliedFilters, Filter } from '#domain/filter/filter';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { filterText } from './filtered-list.ts';
import { FiltersService } from './filters.service.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => {
  shop = await BackendProcess.open();
  await shop.put('categories/lamps', { name: 'Lamps "bright"', status: true, sortedAt: new Date() });
  await put('torch', { discountedPrice: 300, filters: { color: ['red'] } });
  await put('candle', { discountedPrice: 20, filters: { color: ['white'] } });
  await put('lantern', { discountedPrice: 900, rating: { avgRating: 4.5, totalRatings: 2 } });
}, 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
});

const put = (id: string, more: object) =>
  shop.put(`products/${id}`, {
    ...{ prodName: id, nameToSearch: id, categories: ['lamps'], brands: ['hill'], discount: 0, status: true },
    ...{ sortedAt: new Date(), ...more },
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

const everywhere = { regionId: '', vendorId: '' };
const always =
  'status:true AND categories:"Lamps" AND discountedPrice:1 TO 10000000000000 AND discount:0 TO 100';

it.each([
  ['nothing', {}, everywhere, ''],
  ['stars', { ratingRange: [4, 5] }, everywhere, ' AND rating.avgRating:4 TO 5'],
  ['one brand', { parentFilterObj: { type: 'brands', ids: ['b1'] } }, everywhere, ' AND brands:"b1"'],
  [
    'two brands in a region',
    { parentFilterObj: { type: 'brands', ids: ['b1', 'b2'] } },
    { regionId: 'r1', vendorId: '' },
    ' AND (brands:"b1" OR brands:"b2") AND (categoryRegions:r1 OR brandRegions:r1)',
  ],
  [
    'values of two filters with one name',
    { adminFilters: [color('red'), color('white'), color()] },
    everywhere,
    ' AND (filters.color:"red" OR filters.color:"white")',
  ],
] as const)('asks the search for %s', (_, chosen, region, more) => {
  expect(filterText({ ...nothingChosen, ...chosen }, ['categories', 'Lamps'], region)).toBe(always + more);
});

it('sorts a list, narrows it, and lets neither come after the other', async () => {
  await phone.signIn('+911000000005');
  const told: string[] = [];
  TestBed.inject(Bus).on('product:publishProducts', products => told.push(ids([products])));
  const cheapFirst = ['lamps', 'categories', 'discountedPrice', 'asc'] as const;
  await phone.ask('product:publishProducts', 'filters:sortByAttribute', ...cheapFirst);

  const chosen = { ...nothingChosen, priceRange: { lower: 100, upper: 500 } };
  const narrow = (filters: AppliedFilters, page = 0) =>
    [`filters:filterByAttributes`, filters, 'Lamps "bright"', 'categories', page] as const;
  await phone.ask('product:publishProducts', ...narrow(chosen));
  await put('lantern', { discountedPrice: 10 }); // the sorted list would move
  await phone.ask('product:productsLimitReached', ...narrow(nothingChosen, 1));
  await phone.ask('product:publishProducts', ...narrow({ ...nothingChosen, adminFilters: [color('white')] }));

  TestBed.inject(Bus).publish(...narrow(nothingChosen));
  await phone.ask('product:publishProducts', 'filters:sortByAttribute', ...cheapFirst);
  expect(told).toEqual(['candle torch lantern', 'torch', 'candle', 'lantern candle torch']);
});

it('keeps the filters that an administrator makes', async () => {
  await phone.signIn('+911000000001');
  // The demo shop has some of its own.
  const named = ([filters]: [readonly WithId<Filter>[]], name: string) =>
    filters.find(filter => filter.name === name);
  const filter = { name: 'size', active: true, values: ['s', 'm'], categories: ['lamps'], brands: [] };
  const made = named(await phone.ask('filters:publishAllFilters', 'filters:saveFilter', filter), 'size')!;
  expect(made).toEqual({ id: expect.any(String), ...filter });

  await phone.ask('filters:singleFilterActiveChanged', 'filters:toggleSingleFilterActive', false, made.id);
  const active = await phone.ask('filters:publishAllActiveFilters', 'filters:getAllActiveFilters');
  expect(named(active, 'size')).toBeUndefined();

  const renamed = await phone.ask('filters:publishAllFilters', 'filters:saveFilter', {
    ...made,
    name: 'fit',
  });
  expect([named(renamed, 'size'), named(renamed, 'fit')]).toEqual([undefined, { ...made, name: 'fit' }]);
  const left = await phone.ask('filters:publishAllFilters', 'filters:deleteFilter', made.id);
  expect(named(left, 'fit')).toBeUndefined();

  await phone.ask('filters:filtersActiveChanged', 'filters:toggleFiltersActive', true);
  expect(await TestBed.inject(FiltersService).readStatus()).toMatchObject({ active: true });
});
