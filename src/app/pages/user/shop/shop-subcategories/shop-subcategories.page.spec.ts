import { getDebugNode } from '@angular/core';
import type { Subcategory } from '#domain/category/category';
import { Categories } from '#app/services/product/categories';
import { openScreen } from '#app/pages/testing/open-screen';
import ShopSubcategoriesPage from './shop-subcategories.page.ts';

it('shows and updates the subcategories of its own category only', async () => {
  const { published, find, emit } = await openScreen(ShopSubcategoriesPage, {
    state: { categoryId: 'fruit', categoryName: 'Fruit' },
    providers: [
      { provide: Categories, useValue: { getCategoryData: async () => ({ description: 'Sweet and sour' }) } },
    ],
  });
  const text = () => find('ion-content').textContent.replaceAll(/\s+/g, ' ').trim();
  const subcategory = (name: string) => ({ id: name, name, image: {} }) as Subcategory & { id: string };
  expect(published).toHaveBeenCalledWith('product:getSubcategoriesForUser', 'fruit');

  await emit('product:publishSubcategoriesForUser', [subcategory('Apples')], 'fruit');
  await emit('product:publishSubcategoriesForUser', [subcategory('Cheese')], 'dairy');
  expect(text()).toBe('Sweet and sourApples');
  await emit('product:noSubcategoriesForUser', 'fruit');
  expect(text()).toBe('SHOP_SUB_CATEGORIES.no_subcategories');
});

it('requests the subcategories again on the next visit, unless they have loaded', async () => {
  const { emit, page, published } = await openScreen(ShopSubcategoriesPage, {
    state: { categoryId: 'fruit', categoryName: 'Fruit' },
    providers: [{ provide: Categories, useValue: { getCategoryData: async () => ({}) } }],
  });
  const countRequests = () =>
    published.mock.calls.filter(([topic]) => topic === 'product:getSubcategoriesForUser').length;
  const enter = () => (getDebugNode(page)!.componentInstance as ShopSubcategoriesPage).ionViewWillEnter();
  enter();
  expect(countRequests()).toBe(2);
  await emit('product:noSubcategoriesForUser', 'fruit');
  enter();
  expect(countRequests()).toBe(2);
});
