import { expect, it } from 'vitest';
import { packWith, productWith } from '#testing/product';
import { createCartItem } from '../cart/create-cart-item.ts';
import { toCartItem } from './to-cart-item.ts';

it('requests a quotation again without the price that staff entered for the first one', () => {
  const entry = packWith({ weight: 'Large' });
  const product = productWith({ productType: 'quotation', isPriceList: true, priceList: [entry] });
  const pricing = {
    uid: 'asha',
    isRetailer: false,
    RFQFeature: true,
    at: new Date(),
    timeZone: 'Asia/Kolkata',
  };
  const requested = createCartItem({ id: 'flowers', ...product }, { entry }, pricing);
  const quoted = {
    ...requested,
    ...{ price: 4200, mrpPrice: 4500, gstObj: { value: 5, total: 200 } },
    pack: { ...requested.pack!, price: 4200 },
  };
  expect(toCartItem(quoted)).toEqual(requested);
});
