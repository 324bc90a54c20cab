import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import { withDefaults } from '#domain/settings/read-settings';
import type { Address } from '#domain/user/address';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { CartService } from '#app/services/cart/cart.service';
import { RegionSupply } from '#app/services/multi-region/region-supply';
import { UserAddresses } from '#app/services/user/user-addresses';
import { openScreen } from '../../testing/open-screen.ts';
import UserCartPage from './user-cart.page.ts';

const line = (id: string, fields: Partial<CartItem> = {}) =>
  ({
    ...{ id, name: id, productId: id, description: '', price: 50, quantity: 2, minQty: 1, maxQty: 0 },
    ...{ totalQty: '', status: true, priceSlabs: { active: false } },
    ...fields,
  }) as WithId<CartItem>;

const home = { address: '12 Princess Street' } as Address;

it('says that there is no connection instead of loading for ever', async () => {
  const connectivity = { isOffline: signal(true), onReconnect: () => undefined };
  const cart = { products: signal(undefined), ensureLoaded: async () => false };
  const { find, page } = await openScreen(UserCartPage, {
    providers: [
      { provide: CartService, useValue: cart },
      { provide: Connectivity, useValue: connectivity },
    ],
  });
  expect(page.textContent).toContain('SHARED.offline');
  expect(find('ion-spinner')).toBeNull();
});

const refreshCheckout = vi.fn(async () => false);
const findNotInRegion = vi.fn(async () => [] as string[]);

async function openCart(lines: WithId<CartItem>[], userDefaultAddress: Address | null = home, state = {}) {
  const cart = {
    products: signal(lines),
    refresh: vi.fn(),
    ensureLoaded: async () => true,
  };
  const compare = async (cartList: unknown) => ({ cartList, cartUpdated: false });
  const screen = await openScreen(UserCartPage, {
    state,
    stored: { userDefaultAddress },
    providers: [
      { provide: CartService, useValue: cart },
      { provide: CartRefresh, useValue: { compareCartWithUpdatedCart: compare } },
      { provide: UserAddresses, useValue: { refreshCheckout } },
      { provide: RegionSupply, useValue: { findNotInRegion } },
    ],
  });
  const publishLimits = async (payment = {}) => {
    await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info', payment));
    await screen.emit('admin-settings:storeInfo', withDefaults('settings/store'));
  };
  return { ...screen, publishLimits, checkout: () => screen.press('ion-footer ion-button') };
}

it('says which products cannot be delivered to the address, which the customer can still change', async () => {
  findNotInRegion.mockResolvedValueOnce(['prawns']);
  const { checkout, page, navigateForward, publishLimits } = await openCart([line('tea'), line('prawns')]);
  await publishLimits();
  const [tea, prawns] = page.querySelectorAll('app-cart-line');
  expect([tea, prawns].map(row => row!.textContent.includes('SHARED.not_in_region'))).toEqual([false, true]);
  expect(page.querySelector('app-cart-change-note')!.textContent).toContain('SHARED.not_in_region_msg');
  expect(findNotInRegion).toHaveBeenCalledWith(expect.any(Array), home);
  await checkout();
  expect(navigateForward).toHaveBeenCalledWith('order-summary');
});

it('says that nothing can be delivered to an address that no region serves', async () => {
  findNotInRegion.mockResolvedValueOnce(['tea', 'prawns']);
  const { find, publishLimits } = await openCart([line('tea'), line('prawns')]);
  await publishLimits();
  expect(find('app-cart-change-note').textContent).toContain('ORDER_SUMMARY.order_not_deliverable');
});

it('passes the cart lines to the checkout, once the limits for orders are known', async () => {
  const { checkout, navigateForward, publishLimits } = await openCart([line('tea'), line('rice')]);
  await checkout();
  expect(navigateForward).not.toHaveBeenCalled(); // the shop may be closed
  await publishLimits();
  await checkout();
  expect(navigateForward).toHaveBeenCalledWith('order-summary');
  const store = TestBed.inject(LocalStore);
  expect((await store.get('productsInCart'))?.map(({ id }) => id)).toEqual(['tea', 'rice']);
});

it.each([
  ['an order', undefined, undefined],
  ['a quotation', 'quotation', true],
] as const)('asks for an address first when there is none: %s', async (_, orderType, routeFromQuotation) => {
  const { checkout, navigateForward, publishLimits } = await openCart([line('tea', { orderType })], null);
  await publishLimits();
  await checkout();
  const state = { routeFromCheckoutPage: true, routeFromQuotation };
  expect(navigateForward).toHaveBeenCalledWith('new-address', { state });
});

it('uses the first address that was saved on another device', async () => {
  const { checkout, navigateForward, publishLimits } = await openCart([line('tea')], null);
  await publishLimits();
  refreshCheckout.mockImplementationOnce(async () => {
    await TestBed.inject(LocalStore).set('userDefaultAddress', home);
    return true;
  });
  await checkout();
  expect(navigateForward.mock.calls).toEqual([['order-summary']]);
});

it('shows why an order cannot be placed', async () => {
  const { checkout, emit, navigateForward, notified, publishLimits } = await openCart([line('tea')]);
  await publishLimits({ minOrderAmount: '500.75' });
  await checkout();
  expect(notified).toHaveBeenLastCalledWith('USER_CART.min_amount_for_order_place_msg');
  await emit('admin-settings:storeInfo', { shopInactive: true, inactiveMsg: 'Back at eight' } as never);
  await checkout();
  expect(notified).toHaveBeenLastCalledWith('Back at eight');
  expect(navigateForward).not.toHaveBeenCalled();
});

it('lists quotation items on a separate tab', async () => {
  const { page } = await openCart([line('tea'), line('kitchen', { orderType: 'quotation', price: 0 })]);
  const names = () => [...page.querySelectorAll('h3')].map(({ textContent }) => textContent?.trim());
  expect(names()).toEqual(['kitchen']);
  page
    .querySelector('ion-segment')!
    .dispatchEvent(new CustomEvent('ionChange', { detail: { value: 'cart' } }));
  await vi.waitFor(() => expect(names()).toEqual(['tea']));
});

it('opens on the tab that the previous page chose', async () => {
  const lines = [line('tea'), line('kitchen', { orderType: 'quotation', price: 0 })];
  const { page } = await openCart(lines, home, { view: 'cart' });
  expect(page.querySelector('h3')?.textContent?.trim()).toBe('tea');
});

it('leads to the checkout, which reads them again, if the limits for orders cannot be read', async () => {
  const { checkout, emit, navigateForward } = await openCart([line('tea')]);
  await checkout();
  expect(navigateForward).not.toHaveBeenCalled();
  await emit('requestFailed', 'admin-settings:getPaymentInfoData');
  await emit('requestFailed', 'admin-settings:getSubscribedStoreInfo');
  await checkout();
  expect(navigateForward).toHaveBeenCalledWith('order-summary');
});
