import { searchAudience } from '#backend/modules/catalog/search-audience';
import { beforeAll, expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import type { ProductSorting } from '#domain/search/product-search';
import type { Caller } from '#backend/engine/access/caller';
import { callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { indexOption, indexProduct, rebuildSearchIndex } from './indexer.ts';
import { Search } from './search.ts';

const store = await openTestStore([indexProduct, indexOption]);
const search = new Search(store);
const put = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));

let clock = 0;
const product = (id: string, prodName: string, overrides: object = {}) =>
  put(`products/${id}`, {
    prodName,
    nameToSearch: prodName.toLowerCase(),
    status: true,
    categories: [],
    sortedAt: new Date(clock++),
    ...overrides,
  });

const findIds = async (request: object, caller: Caller = callers.guest) =>
  (await search.find({ page: 0, ...request }, searchAudience(caller))).products.map(({ id }) => id).join(' ');

beforeAll(async () => {
  await put('categories/fruit', { name: 'Fresh Fruit', regionId: ['north'] });
  await put('categories/fruit/subcategories/citrus', { name: 'Citrus' });
  await put('brands/hill', { name: 'Hill Farms', regionId: ['south'] });
  await product('orange', 'Nagpur orange 1kg', { categories: ['citrus'], discountedPrice: 90, discount: 10 });
  await product('apple', 'Apple', {
    categories: ['fruit'],
    discountedPrice: 180,
    filters: { 'shoe size': ['a "b"'] },
  });
  await product('juice', 'Pressed apple juice', {
    brands: ['hill'],
    discountedPrice: 60,
    rating: { avgRating: 4.5 },
  });
  await product('pie', 'Pie', { searchKeywords: ['apple', 'Dessert'], discountedPrice: 250 });
  await product('coffee', 'Café Wayanad', { searchKeywords: ['कॉफ़ी', '커피'], purchasePrice: 1 });
  await product('tea', '有机绿茶礼盒', { searchKeywords: ['유기농녹차'] });
  await product('secret', 'Apple of next year', {
    status: false,
    vendorId: 'vera',
    vendorName: 'Vera Spices',
    purchasePrice: 1,
  });
  await put('products/coffee/options/strong', {
    prodName: 'Café Wayanad, strong',
    status: true,
    ptype: 'child',
  });
});

it.each([
  ['apple', 'apple juice pie', 'name matches first, shorter names first'],
  ['APP', 'apple juice pie', 'prefix'],
  ['juice apple', 'juice', 'all words, in any order'],
  ['aple', 'apple juice pie', 'missing letter'],
  ['juiec', 'juice', 'transposed letters'],
  ['ornage 1 kg', 'orange', 'typo, and a space between number and unit'],
  ['cafe', 'coffee strong', 'missing accent'],
  ['कॉफी', 'coffee', 'missing nukta'],
  ['커ㅍ', 'coffee', 'incomplete Hangul syllable'],
  ['绿茶', 'tea', 'substring in a script without spaces'],
  ['녹차', 'tea', 'end of a Korean compound'],
  ['fruit', 'apple orange', 'category name, including subcategories'],
  ['hill', 'juice', 'brand name'],
  ["zebra's & (", '', 'no match'],
])('finds for "%s": %s (%s)', async (text, ids) => expect(await findIds({ text })).toBe(ids));

it.each([
  ['status:true AND categories:"Fresh Fruit"', 'apple orange'],
  ['categories:"Citrus" OR brands:hill', 'juice orange'],
  ['categoryRegions:north OR brandRegions:south', 'juice apple orange'],
  [
    'ptype:parent AND discountedPrice:60 TO 180 AND (discount:5 TO 100 OR rating.avgRating:4 TO 5)',
    'juice orange',
  ],
  ['"filters.shoe size":"a \\"b\\""', 'apple'],
  ['categories:"Fresh Fruit\' OR true"', ''],
  ['status:false', ''],
  ['status:false OR status:true', 'tea coffee pie juice apple orange strong'],
])('applies the filter %s: %s', async (filter, ids) => expect(await findIds({ filter })).toBe(ids));

it.each<[ProductSorting, ids: string]>([
  [['discountedPrice', 'asc'], 'juice orange apple pie'],
  [['discountedPrice', 'desc'], 'pie apple orange juice'],
  [['discount', 'desc'], 'orange pie juice apple'],
  [['nameToSearch', 'asc'], 'apple orange pie juice'],
])('sorts a filtered list by %j', async (sorting, ids) => {
  expect(await findIds({ filter: 'discountedPrice:1 TO 300', sorting })).toBe(ids);
});

it.each([
  'status:true AND',
  '(status:true',
  'status:"true',
  'a:1 TO b',
  'vendorId:1 TO 2',
  'constructor:1 TO 2',
  '('.repeat(50),
  Array(101).fill('a:b').join(' OR '),
])('rejects the invalid filter %s', async filter => {
  await expect(findIds({ filter })).rejects.toMatchObject({ code: 'invalid' });
});

it.each<[who: string, caller: Caller, ids: string]>([
  ['a shopper', callers.shopper, ''],
  ['its vendor', callers.vendor, 'secret'],
  ['another vendor', { ...callers.vendor, uid: 'victor' }, ''],
  ['an administrator', callers.admin, 'secret'],
  ['a manager with product permission', managerOf('admin-products'), 'secret'],
  ['a manager with only user permission', managerOf('admin-allusers'), ''],
])('returns inactive products only to callers who manage them: %s', async (_, caller, ids) => {
  expect(await findIds({ text: 'vera next year' }, caller)).toBe(ids);
});

it('hides private product fields from shoppers', async () => {
  const [coffee] = (await search.find({ page: 0, text: 'wayanad' }, searchAudience(callers.shopper)))
    .products;
  expect(coffee!.data).toMatchObject({ prodName: 'Café Wayanad' });
  expect(coffee!.data).not.toHaveProperty('purchasePrice');
});

it('finds similar products by shared words and categories', async () => {
  expect(await findIds({ like: { text: 'Apple pie', categories: ['citrus'] } })).toBe(
    'pie orange juice apple',
  );
});

it('reflects product, option and category changes immediately', async () => {
  const fruit = () => findIds({ text: 'mango' });
  await product('new', 'Mango');
  expect(await fruit()).toBe('new');
  await put('products/new/options/ripe', { prodName: 'Ripe mango', status: true });
  expect(await fruit()).toBe('new ripe');
  await put('products/new', { status: true, vendorDisabled: true });
  expect(await fruit()).toBe('');
  await put('products/new', { status: false, vendorDisabled: false });
  expect(await fruit()).toBe('');
  await put('products/new', { status: true, prodName: 'Guava', categories: ['fruit'] });
  expect(await fruit()).toBe('ripe');
  await put('categories/fruit', { name: 'Mangoes' });
  expect(await findIds({ filter: 'categories:"Mangoes"' })).toBe('new apple orange');
  await store.transaction(tx => tx.delete('products/new'));
  expect(await fruit()).toBe('apple orange');
  await put('categories/fruit', { name: 'Fresh Fruit' });
});

it('returns the same results after the index is rebuilt', async () => {
  await put('products/coffee/options/strong/notifications/asha', { createdAt: new Date() });
  const all = () => findIds({ filter: 'discount:0 TO 100' }, callers.admin);
  const before = await all();
  await store.database.transaction(rebuildSearchIndex);
  expect(await all()).toBe(before);
});

it('paginates results and returns an empty page past the end', async () => {
  for (let number = 0; number < 30; number++) await product(`nail${number}`, `Nail ${number}`);
  const page = async (page: number) => {
    const { pages, products } = await search.find({ page, text: 'nail' }, searchAudience(callers.guest));
    return [pages, products.length];
  };
  expect([await page(0), await page(1), await page(2)]).toEqual([
    [2, 24],
    [2, 6],
    [2, 0],
  ]);
});
