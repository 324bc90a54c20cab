import { TestBed } from '@angular/core/testing';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import type { Category, Subcategory } from '#domain/category/category';
import { placeholder } from '#domain/product/image';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { Categories } from './categories.ts';
import { CategoryAdministration } from './category-administration.ts';

let shop: BackendProcess;
let phone: TestApp;
let picture: { imgData: string; imgSize: number };

beforeAll(async () => {
  shop = await BackendProcess.open();
  picture = { imgData: await createTestJpeg(400, 300), imgSize: 20 };
}, 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
});

const category = { name: 'Toys', status: true, regionId: ['north'], description: '' };
const stored = {
  url: expect.stringContaining('/files/'),
  mob: expect.any(String),
  thumb: expect.any(String),
};

/** The newest stands first. */
const first = async <T>(collection: string) =>
  (await phone.documents.list<T>(collection, { orderBy: ['sortedAt', 'descending'], limit: 1 }))[0]!;

async function add(fields: Partial<Category> = {}, pictures = [picture]) {
  const whole = { ...category, ...fields };
  await phone.ask('product:addCategorySuccess', 'product:addCategory', whole, pictures, pictures);
  return first<Category>('categories');
}

it('keeps a category with its pictures, its place and its switch, whatever the editor has open', async () => {
  const added = await add();
  expect(added).toMatchObject({ ...category, image: { ...stored, size: 20 }, banner: stored });

  const place = new Date('2030-01-01');
  await phone.ask(
    'product:changeSubcategoriesStatusSuccess',
    'product:changeSubcategoriesStatus',
    true,
    added.id,
  );
  await TestBed.inject(CategoryAdministration).updateCategoriesPosition(added.id, place);
  const edited = {
    ...added,
    name: 'Games',
    banner: { url: null, size: null } as unknown as Category['banner'],
  };
  await phone.ask('product:editCategorySuccess', 'product:editCategory', edited, [], true, []);
  expect(await first('categories')).toEqual({
    ...added,
    name: 'Games',
    banner: {},
    isSubcategories: true,
    sortedAt: place,
  });

  await phone.ask('product:deleteCategorySuccess', 'product:deleteCategory', added.id);
  expect(await TestBed.inject(Categories).getCategoryData(added.id)).toEqual({});
  await phone.ask('product:editCategoryFailure', 'product:editCategory', edited, [], true, []);
});

it('shows shoppers the categories of their region, and administrators all', async () => {
  for (const regionId of [['north'], ['south'], []]) await add({ name: `${regionId}`, regionId }, []);
  await add({ name: 'hidden', status: false }, []);
  const names = async () =>
    (await TestBed.inject(Categories).getAllCategoriesForSideMenu()).map(({ name }) => name);
  expect(await names()).toEqual(expect.arrayContaining(['north', 'south', '']));

  await phone.documents.merge('features/multiRegion', { active: true });
  Object.assign(TestBed.inject(ConfigService).environment, { multiRegion: true });
  const store = TestBed.inject(LocalStore);
  await store.set('region', { id: 'north', name: 'North', pincode: 0, vendorId: '' });
  expect(await names()).toEqual(expect.arrayContaining(['south', '']));
  await store.set('userRole', 'user');
  expect(await names()).toEqual(['north']);
  const [all] = await phone.ask('product:publishAllCategoriesForAdmin', 'product:getAllCategories');
  expect(all.map(({ name }) => name)).toEqual(expect.arrayContaining(['hidden', 'south', 'north', '']));
});

it('tells shoppers which subcategories are left when one is hidden', async () => {
  const { id } = await add({}, []);
  const names = () =>
    phone.next('product:publishSubcategoriesForUser').then(([listed]) => listed.map(({ name }) => name));
  for (const [name, pictures] of [
    ['Dolls', []],
    ['Trains', [picture]],
  ] as const)
    await phone.ask(
      'product:addSubcategorySuccess',
      'product:addSubcategory',
      { name, status: true, description: '' },
      pictures,
      id,
      pictures,
    );
  const [trains, dolls] = await TestBed.inject(Categories).getSubcategoriesInNewProduct(id);
  expect(trains).toMatchObject({ name: 'Trains', image: stored, banner: stored });
  expect(dolls).toMatchObject({ image: { url: placeholder } });

  const shown = names();
  await phone.ask('product:publishSubcategoriesForUser', 'product:getSubcategoriesForUser', id);
  expect(await shown).toEqual(['Trains', 'Dolls']);
  const left = names();
  const hidden: Subcategory = { ...trains!, status: false };
  await phone.ask(
    'product:editSubcategorySuccess',
    'product:editSubcategory',
    hidden,
    [],
    trains!.id,
    id,
    [],
  );
  expect(await left).toEqual(['Dolls']);
  expect(await TestBed.inject(Categories).getSubcategoryData(id, trains!.id)).toEqual({
    ...trains,
    status: false,
  });
});
