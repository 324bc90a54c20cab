import { productWith } from '#testing/product';
import { openScreen } from '#app/pages/testing/open-screen';
import AdminProductsPage from './admin-products.page.ts';

const pageOf = (...ids: string[]) => ids.map(id => ({ id, data: productWith({ prodName: id }) }));

it('stays on a full last page, and returns to the first page when the current one becomes empty', async () => {
  const { emit, find, press, published } = await openScreen(AdminProductsPage, {
    environment: { shopProductsLimit: 1 },
  });
  const next = 'nav ion-button:last-child';
  await emit('product:publishProductsForAdminProducts', pageOf('tea'));
  await press(next);
  await emit('product:publishProductsForAdminProducts', pageOf('rice'));
  await press(next);
  await emit('product:productsForAdminProductsLimitReached');
  expect([find('.name').textContent.trim(), find('nav span').textContent.trim()]).toEqual(['rice', '2']);
  expect(find<HTMLIonButtonElement>(next).disabled).toBe(true);

  // The only product of this page is deleted.
  await emit('product:productsForAdminProductsLimitReached');
  expect(published).toHaveBeenLastCalledWith('product:getProductsForAdminProducts');
});
