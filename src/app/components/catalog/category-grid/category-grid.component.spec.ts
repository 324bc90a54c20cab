import { openScreen } from '#app/pages/testing/open-screen';
import { CategoryGridComponent, type CatalogEntry } from './category-grid.component.ts';

const parent = { subcatParentId: 'food', subcatParentName: 'Food' };

it.each<[listType: string, Partial<CatalogEntry>, path: string, state: object]>([
  ['categories', {}, 'shop', { categoryId: '1', categoryName: 'Tea' }],
  ['categories', { isSubcategories: true }, 'shop-subcategories', { categoryId: '1', categoryName: 'Tea' }],
  ['subcategories', {}, 'shop', { categoryId: '1', categoryName: 'Tea', ...parent }],
  ['brands', {}, 'shop', { brandId: '1', brandName: 'Tea' }],
  ['services', {}, 'service-response', { serviceId: '1', serviceData: { id: '1', name: 'Tea' } }],
])('an entry of %s with %o navigates to %s', async (listType, fields, path, state) => {
  const { navigateForward, press } = await openScreen(CategoryGridComponent, {
    stored: { uid: 'u1', userRole: 'user' },
    inputs: { list: [{ id: '1', name: 'Tea', ...fields }], listType, ...parent },
  });
  await press('button');
  await vi.waitFor(() => expect(navigateForward).toHaveBeenCalledWith(path, { state }));
});
