import type { Subcategory } from '#domain/category/category';
import { Categories } from '#app/services/product/categories';
import { openScreen } from '../../testing/open-screen.ts';
import ShopSubcategoriesPage from './shop-subcategories.page.ts';

it('shows the parts of its own category, and follows them', async () => {
  const { asked, find, hear } = await openScreen(ShopSubcategoriesPage, {
    state: { categoryId: 'fruit', categoryName: 'Fruit' },
    providers: [
      { provide: Categories, useValue: { getCategoryData: async () => ({ description: 'Sweet and sour' }) } },
    ],
  });
  const text = () => find('ion-content').textContent.replaceAll(/\s+/g, ' ').trim();
  const part = (name: string) => ({ id: name, name, image: {} }) as Subcategory & { id: string };
  expect(asked).toHaveBeenCalledWith('product:getSubcategoriesForUser', 'fruit');

  await hear('product:publishSubcategoriesForUser', [part('Apples')], 'fruit');
  await hear('product:publishSubcategoriesForUser', [part('Cheese')], 'dairy');
  expect(text()).toBe('Sweet and sourApples');
  await hear('product:noSubcategoriesForUser', 'fruit');
  expect(text()).toBe('SHOP_SUB_CATEGORIES.no_subcategories');
});
