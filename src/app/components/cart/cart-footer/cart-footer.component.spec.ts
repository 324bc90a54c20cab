import { withDefaults } from '#domain/settings/read-settings';
import { signal } from '@angular/core';
import { openScreen } from '#app/pages/testing/open-screen';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { CartService } from '#app/services/cart/cart.service';
import { CartFooterComponent } from './cart-footer.component.ts';

it.each([
  ['499', /SHOP.cart_amount\$499.00/],
  ['499.5', /SHOP.add_more_to_place_order SHOP.cart_amount: \$499.00/],
  [undefined, /SHOP.cart_amount\$499.00/],
])(
  'shows the cart total and any missing amount when the minimum order is %s',
  async (minOrderAmount, text) => {
    const cart = { products: signal([{}, {}]) };
    const { find, emit } = await openScreen(CartFooterComponent, {
      providers: [
        { provide: CartService, useValue: cart },
        { provide: CartPricing, useValue: { price: signal(499) } },
      ],
    });
    await emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info', { minOrderAmount }));
    expect(find('ion-footer').textContent.replaceAll(/\s+/g, ' ')).toMatch(text);
    expect(find('ion-badge').textContent).toBe('2');
  },
);
