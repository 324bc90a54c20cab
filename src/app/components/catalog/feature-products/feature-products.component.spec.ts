import { productWith } from '#testing/product';
import { openScreen } from '#app/pages/testing/open-screen';
import { FeatureProductsComponent } from './feature-products.component.ts';

it('draws all products together, so that a taller one does not move the page below later', async () => {
  const products = Array.from({ length: 20 }, (_, index) => ({ id: `${index}`, data: productWith({}) }));
  const { page, settled } = await openScreen(FeatureProductsComponent, { inputs: { products } });
  await settled();
  expect(page.querySelectorAll('app-product-card').length).toBe(20);
});
