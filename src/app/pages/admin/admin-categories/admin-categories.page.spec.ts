import type { Category } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { openScreen } from '../../testing/open-screen.ts';
import AdminCategoriesPage from './admin-categories.page.ts';

it('searches only the names, and not what the list does not show', async () => {
  const screen = await openScreen(AdminCategoriesPage);
  const image = { url: 'https://shop.example/files/1.webp' };
  const categories = ['Fruit', 'Webbing'].map(name => ({ id: name, name, image, status: true }));
  await screen.emit('product:publishAllCategoriesForAdmin', categories as unknown as WithId<Category>[]);
  await screen.type('input[type=search]', 'web');
  const rows = [...screen.page.querySelectorAll('app-resource-row')].map(row => row.textContent);
  expect(rows).toEqual([expect.stringContaining('Webbing')]);
});
