import { TestBed } from '@angular/core/testing';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { productWith } from '#testing/product';
import { BackendProcess } from '#testing/backend-process';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { TestApp } from '../testing/test-app.ts';
import { SharedProducts } from './shared-products.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

const configure = (environment: Partial<EnvironmentConfig>) =>
  (TestBed.inject(ConfigService).environment = { ...builtInEnvironment, ...environment });

const minutesFromNow = (minutes: number) => {
  const iso = new Date(Date.now() + minutes * 60_000).toISOString();
  return { date: iso, time: iso };
};
const createDeal = (discount: number) => ({
  isAllowed: true,
  discount,
  start: minutesFromNow(-5),
  end: minutesFromNow(90),
});

const item = (fields: Partial<Product>): ProductListItem => ({
  id: 'tea',
  data: productWith({ discountedPrice: 95, ...fields }),
});

it.each<[string, Partial<Product>, price: number, isDeal: boolean]>([
  ['shopper', { deal: createDeal(20) }, 80, true],
  ['shopper', { deal: createDeal(2) }, 98, true],
  ['shopper', { retailDiscount: 10 }, 95, false],
  ['retailer', { retailDiscount: 10 }, 90, false],
  ['retailer', { retailDiscount: 10, deal: createDeal(20) }, 90, true],
  ['retailer', { deal: createDeal(20) }, 80, true],
])('a %s sees a product with %o', async (subRole, fields, price, isDeal) => {
  configure({ priceForRetail: true });
  await TestBed.inject(LocalStore).set('userSubRole', subRole);
  const products = TestBed.inject(SharedProducts);
  await products.refreshPricingContext();
  const { data, dealActive } = products.prepareProductData(item(fields));
  expect([data.discountedPrice, dealActive]).toEqual([price, isDeal]);
});

it('ends a deal while its price is on screen', () => {
  vi.useFakeTimers({ now: new Date('2026-12-26T09:58:30Z'), toFake: ['Date', 'setTimeout'] });
  const products = TestBed.runInInjectionContext(() => new SharedProducts());
  const tea = item({ deal: { ...createDeal(20), end: minutesFromNow(1.5) } });
  const price = () => products.prepareProductData(tea).data.discountedPrice;
  expect(price()).toBe(80);
  vi.advanceTimersByTime(90_000);
  expect(price()).toBe(95);
});

it('shows the deals that run by the clock of the server, on a phone whose own clock is a day ahead', async () => {
  const tea = item({ deal: createDeal(20) });
  const products = TestBed.inject(SharedProducts);
  const price = () => products.prepareProductData(tea).data.discountedPrice;
  await app.documents.read('settings/store');
  vi.useFakeTimers({ now: Date.now() + 24 * 60 * 60_000, toFake: ['Date'] });
  await products.refreshPricingContext();
  expect(price()).toBe(95);
  document.dispatchEvent(new Event('visibilitychange')); // the customer returns to the app
  await vi.waitFor(() => expect(price()).toBe(80));
});

it('adds the cart and wishlist state for the signed-in customer only', async () => {
  const products = TestBed.inject(SharedProducts);
  const userState = () => {
    const { cartQty, cartId, isWishlisted } = products.prepareProductData(item({}));
    return { cartQty, isInCart: cartId !== '', isWishlisted };
  };
  await app.signIn('+911000000007');
  await TestBed.inject(CartService).addProductToCart(
    createCartItem({ ...item({}).data, id: 'tea' }, { quantity: 3 }, products.pricingContext()),
  );
  await app.request('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  expect(userState()).toEqual({ cartQty: 3, isInCart: true, isWishlisted: true });

  await app.request('auth:logoutSuccess', 'auth:logout');
  expect(userState()).toEqual({ cartQty: 0, isInCart: false, isWishlisted: false });
});

it.each([
  ['3', undefined, 3],
  ['6', undefined, 0],
  ['6', 10, 6],
  ['0', undefined, 0],
  ['', undefined, 0],
])('with stock "%s" and threshold %s, shows %s left', (stock, qtyLeft, expected) => {
  configure({ qtyLeft });
  expect(TestBed.inject(SharedProducts).showQtyLeftMsg(stock)).toBe(expected);
});

it.each([
  ['user', true, true, 'north'],
  ['user', true, false, ''],
  ['user', false, true, ''],
  ['admin', true, true, ''],
] as const)(
  'role %s, multiRegion %s, active %s: filters by region "%s"',
  async (role, isBuiltIn, active, regionId) => {
    configure({ multiRegion: isBuiltIn });
    await backend.put('features/multiRegion', { active });
    const store = TestBed.inject(LocalStore);
    await store.set('userRole', role);
    await store.set('region', { id: 'north', name: 'North', pincode: 682001, vendorId: 'v1' });
    expect(await TestBed.inject(SharedProducts).checkRegionIdForApi()).toEqual({ regionId, vendorId: '' });
  },
);
