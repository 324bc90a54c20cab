import { productWith } from '#testing/product';
import { openScreen } from '#app/pages/testing/open-screen';
import { FeatureProductsComponent } from './feature-products.component.ts';

it('shows the products outside of the screen once the others are painted', async () => {
  const products = Array.from({ length: 20 }, (_, index) => ({ id: `${index}`, data: productWith({}) }));
  const { page, settled } = await openScreen(FeatureProductsComponent, { inputs: { products } });
  await settled();
  const countCards = () => page.querySelectorAll('app-product-card').length;
  expect(countCards()).toBeLessThan(20);
  await vi.waitFor(() => expect(countCards()).toBe(20));
});
