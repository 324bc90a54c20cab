import { TestBed } from '@angular/core/testing';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import type { Category, Subcategory } from '#domain/category/category';
import { placeholderUrl } from '#domain/product/image';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { Categories } from './categories.ts';
import { CategoryAdministration } from './category-administration.ts';

let backend: BackendProcess;
let app: TestApp;
let image: { imgData: string; imgSize: number };

beforeAll(async () => {
  backend = await BackendProcess.open();
  image = { imgData: await createTestJpeg(400, 300), imgSize: 20 };
});
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  await app.signIn('+911000000001');
});

const category = { name: 'Toys', status: true, regionId: ['north'], description: '' };
const storedImage = {
  url: expect.stringContaining('/files/'),
  mob: expect.any(String),
  thumb: expect.any(String),
};

/** Returns the first category in sort order, which is the newest. */
const firstCategory = async () =>
  (await app.documents.list('categories', { orderBy: ['sortedAt', 'descending'], limit: 1 }))[0]!;

async function add(fields: Partial<Category> = {}, images = [image]) {
  const data = { ...category, ...fields };
  await app.request('product:addCategorySuccess', 'product:addCategory', data, images, images);
  return firstCategory();
}

it('does not overwrite the image, position or subcategory flag when saving a stale editor', async () => {
  const added = await add();
  expect(added).toMatchObject({ ...category, image: { ...storedImage, size: 20 }, banner: storedImage });

  const sortedAt = new Date('2030-01-01');
  await app.request(
    'product:changeSubcategoriesStatusSuccess',
    'product:changeSubcategoriesStatus',
    true,
    added.id,
  );
  await TestBed.inject(CategoryAdministration).updateCategoriesPosition(added.id, sortedAt);
  const edited = {
    ...added,
    name: 'Games',
    banner: { url: null, size: null } as unknown as Category['banner'],
  };
  await app.request('product:editCategorySuccess', 'product:editCategory', edited, [], true, []);
  expect(await firstCategory()).toEqual({
    ...added,
    name: 'Games',
    banner: {},
    isSubcategories: true,
    sortedAt,
  });

  await app.request('product:deleteCategorySuccess', 'product:deleteCategory', added.id);
  expect(await TestBed.inject(Categories).getCategoryData(added.id)).toEqual({});
  await app.request('product:editCategoryFailure', 'product:editCategory', edited, [], true, []);
});

it('lists the categories of their region for customers, and all categories for admins', async () => {
  for (const regionId of [['north'], ['south'], []]) await add({ name: `${regionId}`, regionId }, []);
  await add({ name: 'hidden', status: false }, []);
  const names = async () =>
    (await TestBed.inject(Categories).getAllCategoriesForSideMenu())!.map(({ name }) => name);
  expect(await names()).toEqual(expect.arrayContaining(['north', 'south', '']));

  await app.documents.merge('features/multiRegion', { active: true });
  const config = TestBed.inject(ConfigService);
  config.environment = { ...config.environment, multiRegion: true };
  const store = TestBed.inject(LocalStore);
  await store.set('region', { id: 'north', name: 'North', pincode: 0, vendorId: '' });
  expect(await names()).toEqual(expect.arrayContaining(['south', '']));
  await store.set('userRole', 'user');
  expect(await names()).toEqual(['north']);
  const [all] = await app.request('product:publishAllCategoriesForAdmin', 'product:getAllCategories');
  expect(all.map(({ name }) => name)).toEqual(expect.arrayContaining(['hidden', 'south', 'north', '']));
});

it('publishes the remaining subcategories when one is hidden', async () => {
  const { id } = await add({}, []);
  const names = () =>
    app.next('product:publishSubcategoriesForUser').then(([listed]) => listed.map(({ name }) => name));
  for (const [name, images] of [
    ['Dolls', []],
    ['Trains', [image]],
  ] as const)
    await app.request(
      'product:addSubcategorySuccess',
      'product:addSubcategory',
      { name, status: true, description: '' },
      images,
      id,
      images,
    );
  const [trains, dolls] = (await TestBed.inject(Categories).getSubcategoriesInNewProduct(id))!;
  expect(trains).toMatchObject({ name: 'Trains', image: storedImage, banner: storedImage });
  expect(dolls).toMatchObject({ image: { url: placeholderUrl } });

  const shown = names();
  await app.request('product:publishSubcategoriesForUser', 'product:getSubcategoriesForUser', id);
  expect(await shown).toEqual(['Trains', 'Dolls']);
  const remaining = names();
  const hidden: Subcategory = { ...trains!, status: false };
  await app.request(
    'product:editSubcategorySuccess',
    'product:editSubcategory',
    hidden,
    [],
    trains!.id,
    id,
    [],
  );
  expect(await remaining).toEqual(['Dolls']);
  expect(await TestBed.inject(Categories).getSubcategoryData(id, trains!.id)).toEqual({
    ...trains,
    status: false,
  });
});
