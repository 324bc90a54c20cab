import type { Product } from '#domain/product/product';
import { openScreen } from '../../pages/testing/open-screen.ts';
import { ProductGridComponent } from './product-grid.component.ts';

const soap = {
  prodName: ' Soap ',
  prodDesc: '<p>Made &amp; cut by hand</p>',
  prodPrice: 60,
  discountedPrice: 50,
} as Product;

it('shows what a product is and costs', async () => {
  const { find } = await openScreen(ProductGridComponent, {
    inputs: { products: [{ id: 'soap', data: soap }], gridType: 'shop' },
  });
  const text = find('app-product-card').textContent.replaceAll(/\s+/g, ' ');
  expect(text).toContain('SoapMade & cut by hand $50.00 $60.00');
});
