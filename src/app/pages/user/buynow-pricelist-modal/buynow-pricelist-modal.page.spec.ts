import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { UserAddresses } from '#app/services/user/user-addresses';
import { openScreen } from '../../testing/open-screen.ts';
import BuynowPricelistModalPage from './buynow-pricelist-modal.page.ts';

const rice = {
  prodName: 'Rice',
  productCode: 'RICE',
  isPriceList: true,
  variantType: 'weight',
  stopWhenNoQty: true,
  priceList: [
    { weight: '1 kg', price: 200, discountedPrice: 150, totalQuantity: '2' },
    { weight: '5 kg', price: 900, discountedPrice: 900, totalQuantity: '0' },
  ],
} as Partial<Product>;

const open = vi.fn();
const openModal = (changes: Partial<Product>, inputs: object = {}) =>
  openScreen(BuynowPricelistModalPage, {
    stored: { uid: 'asha', userRole: 'user' },
    inputs: { product: { id: 'rice', data: { ...rice, ...changes } }, ...inputs },
    providers: [
      { provide: ModalPages, useValue: { open } },
      { provide: UserAddresses, useValue: { refreshCheckout: async () => false } },
    ],
  });

const ACTION = 'app-price-list-row > ion-button';
const PLUS = 'app-quantity-stepper button:last-of-type';

it('buys a pack once its quantity reaches the minimum, and keeps it within the stock', async () => {
  const screen = await openModal({ minQty: 2 });
  expect(screen.page.querySelectorAll(ACTION)).toHaveLength(1);
  await screen.press(ACTION);
  await vi.waitFor(() =>
    expect(screen.notified).toHaveBeenCalledWith('BUYNOW_PRICELIST_MODAL.min_qty_required'),
  );

  await screen.press(PLUS);
  await screen.press(PLUS);
  await screen.press(ACTION);
  await vi.waitFor(() =>
    expect(screen.navigateForward).toHaveBeenCalledWith('new-address', {
      state: { routeFromCheckoutPage: true },
    }),
  );
  const store = TestBed.inject(LocalStore);
  expect(await store.get('productsInCart')).toMatchObject([
    { id: '', productId: 'rice', quantity: 2, price: 150 },
  ]);
});

it('passes the chosen pack on to the subscription, to which a deal does not apply', async () => {
  const day = (offset: number) => new Date(Date.now() + offset * 24 * 60 * 60_000).toISOString();
  const [start, end] = [-1, 1].map(day).map(at => ({ date: at, time: at }));
  const deal = { isAllowed: true, discount: 50, start, end } as Product['deal'];
  const screen = await openModal({ deal }, { forSubscribe: true });
  expect(screen.page.textContent).toContain('100.00');
  await screen.press(ACTION);
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith('create-subscription', expect.anything()));
  expect(open.mock.lastCall?.[1]).toMatchObject({
    componentProps: {
      product: {
        id: 'rice',
        data: {
          ...{ prodPrice: 200, variantValue: '1 kg', productCode: 'RICE' },
          priceList: [{ weight: '1 kg', discountedPrice: 150 }, {}],
        },
      },
    },
  });
});
