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

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
afterEach(() => vi.useRealTimers());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
});

const settle = (environment: Partial<EnvironmentConfig>) =>
  (TestBed.inject(ConfigService).environment = { ...builtInEnvironment, ...environment });

const moment = (minutes: number) => {
  const text = new Date(Date.now() + minutes * 60_000).toISOString();
  return { date: text, time: text };
};
const dealOf = (discount: number) => ({ isAllowed: true, discount, start: moment(-5), end: moment(90) });

const item = (fields: Partial<Product>): ProductListItem => ({
  id: 'tea',
  data: productWith({ discountedPrice: 95, ...fields }),
});

it.each<[string, Partial<Product>, price: number, isDeal: boolean]>([
  ['shopper', { deal: dealOf(20) }, 80, true],
  ['shopper', { deal: dealOf(2) }, 98, true],
  ['shopper', { retailDiscount: 10 }, 95, false],
  ['retailer', { retailDiscount: 10 }, 90, false],
  ['retailer', { retailDiscount: 10, deal: dealOf(20) }, 90, true],
  ['retailer', { deal: dealOf(20) }, 80, true],
])('a %s sees a product with %o', async (subRole, fields, price, isDeal) => {
  settle({ priceForRetail: true });
  await TestBed.inject(LocalStore).set('userSubRole', subRole);
  const products = TestBed.inject(SharedProducts);
  await products.lookAgain();
  const { data, dealActive } = products.prepareProductData(item(fields));
  expect([data.discountedPrice, dealActive]).toEqual([price, isDeal]);
});

it('ends a deal while somebody looks at its price', () => {
  vi.useFakeTimers({ now: new Date('2026-12-26T09:58:30Z'), toFake: ['Date', 'setTimeout'] });
  const products = TestBed.runInInjectionContext(() => new SharedProducts());
  const tea = item({ deal: { ...dealOf(20), end: moment(1.5) } });
  const price = () => products.prepareProductData(tea).data.discountedPrice;
  expect(price()).toBe(80);
  vi.advanceTimersByTime(90_000);
  expect(price()).toBe(95);
});

it('tells shoppers what they have of a product, and nobody else', async () => {
  const products = TestBed.inject(SharedProducts);
  const own = () => {
    const { cartQty, cartId, isWishlisted } = products.prepareProductData(item({}));
    return { cartQty, isInCart: cartId !== '', isWishlisted };
  };
  await phone.signIn('+911000000007');
  await TestBed.inject(CartService).addProductToCart(
    createCartItem({ ...item({}).data, id: 'tea' }, { quantity: 3 }, products.buyer()),
  );
  await phone.ask('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  expect(own()).toEqual({ cartQty: 3, isInCart: true, isWishlisted: true });

  await phone.ask('auth:logoutSuccess', 'auth:logout');
  expect(own()).toEqual({ cartQty: 0, isInCart: false, isWishlisted: false });
});

it.each([
  ['3', undefined, 3],
  ['6', undefined, 0],
  ['6', 10, 6],
  ['0', undefined, 0],
  ['', undefined, 0],
])('of a stock of "%s" with the limit %s it says %s', (stock, qtyLeft, said) => {
  settle({ qtyLeft });
  expect(TestBed.inject(SharedProducts).showQtyLeftMsg(stock)).toBe(said);
});

it.each([
  ['user', true, true, 'north'],
  ['user', true, false, ''],
  ['user', false, true, ''],
  ['admin', true, true, ''],
] as const)('a %s with regions %s and %s sees those of "%s"', async (role, isBuiltIn, active, regionId) => {
  settle({ multiRegion: isBuiltIn });
  await shop.put('features/multiRegion', { active });
  const store = TestBed.inject(LocalStore);
  await store.set('userRole', role);
  await store.set('region', { id: 'north', name: 'North', pincode: 682001, vendorId: 'v1' });
  expect(await TestBed.inject(SharedProducts).checkRegionIdForApi()).toEqual({ regionId, vendorId: '' });
});
