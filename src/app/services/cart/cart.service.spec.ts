import { TestBed } from '@angular/core/testing';
import type { CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { Product } from '#domain/product/product';
import { packWith, productWith } from '#testing/product';
import { BackendProcess } from '#testing/backend-process';
import { Documents } from '#app/platform/cloud/documents';
import { SharedProducts } from '../shared/shared-products.ts';
import { SharedService } from '../shared/shared.service.ts';
import { TestApp } from '../testing/test-app.ts';
import { singleVendorSettings } from '../vendor/vendor-settings.ts';
import { VendorService } from '../vendor/vendor.service.ts';
import { CartService } from './cart.service.ts';

let shop: BackendProcess;
let phone: TestApp;
let uid: string;
let cart: CartService;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  uid = await phone.signIn('+911000000007');
  cart = TestBed.inject(CartService);
  await cart.setCartProducts();
  await cart.resetCart();
});

const product = (id: string, fields: Partial<Product> = {}) => ({
  id,
  ...productWith({ prodPrice: 10, discountedPrice: 10, ...fields }),
});
const line = (id: string, fields?: Partial<Product>): CartItem =>
  createCartItem(product(id, fields), {}, TestBed.inject(SharedProducts).buyer());

const written = (lines: readonly CartItem[]) =>
  lines
    .map(({ productId, quantity }) => `${productId} ${quantity}`)
    .sort()
    .join(', ');
const shown = () => written(cart.products());
const kept = async () => written(await cart.fetchCartProducts());
const answer = (role: string) =>
  vi.spyOn(TestBed.inject(SharedService), 'presentDialog').mockResolvedValue({ role });

it('keeps what was added, for the next start too', async () => {
  for (const id of ['tea', 'salt', 'rice']) await cart.addProductToCart(line(id));
  await cart.deleteCartProduct(cart.products()[2]!.id);
  const ids = (await cart.fetchCartProducts()).map(({ productId }) => productId);
  expect(ids).toEqual(['tea', 'salt']);
  expect([shown(), cart.price()]).toEqual(['salt 1, tea 1', 20]);
  expect(await kept()).toBe(shown());
  const [first] = await phone.documents.list(`users/${uid}/cart`);
  expect(first).toMatchObject({ price: 10, status: true, maxQty: 0 });
});

it('has each product once, and each of its packs', async () => {
  const asked = answer('cancel');
  const [half, whole] = [packWith(), packWith({ weight: '1 kg' })];
  const rice = product('rice', { isPriceList: true, priceList: [half, whole] });
  const buyer = TestBed.inject(SharedProducts).buyer();
  await cart.addProductToCart(createCartItem(rice, { entry: half }, buyer));
  await cart.addProductToCart(createCartItem(rice, { entry: whole }, buyer));
  expect(asked).not.toHaveBeenCalled();
  expect(await cart.addProductToCart(createCartItem(rice, { entry: half }, buyer))).toBeUndefined();
  expect(asked).toHaveBeenCalledTimes(1);
  expect(await kept()).toBe('rice 1, rice 1');
});

it('shows every tap at once, and writes the last of them', async () => {
  const id = (await cart.addProductToCart(line('tea')))!;
  const asCompared = cart.products();
  const update = vi.spyOn(phone.documents, 'update');
  for (const quantity of [2, 3, 4]) cart.changeQuantity(id, quantity);
  expect([shown(), await kept()]).toEqual(['tea 4', 'tea 1']);
  cart.refresh(asCompared); // neither does know of it yet
  await cart.setCartProducts();
  expect(shown()).toBe('tea 4');
  await vi.waitFor(async () => expect(await kept()).toBe('tea 4'), 2000);
  expect(update).toHaveBeenCalledTimes(1);
});

it('writes a quantity later that a lost network has kept back', async () => {
  const id = (await cart.addProductToCart(line('tea')))!;
  vi.spyOn(TestBed.inject(Documents), 'update').mockRejectedValueOnce(new ApiError('unavailable'));
  cart.changeQuantity(id, 4);
  await cart.writeQuantities();
  expect([shown(), await kept()]).toEqual(['tea 4', 'tea 1']);
  await cart.setCartProducts();
  expect([shown(), await kept()]).toEqual(['tea 4', 'tea 4']);
});

it('keeps what was tapped while the cart was still on its way', async () => {
  const id = (await cart.addProductToCart(line('tea')))!;
  const rice = (await cart.addProductToCart(line('rice')))!;
  const onItsWay = await cart.fetchCartProducts();
  vi.spyOn(cart, 'fetchCartProducts').mockImplementationOnce(async () => {
    await cart.addProductToCart(line('salt'));
    await cart.deleteCartProduct(id);
    cart.changeQuantity(rice, 3);
    void cart.writeQuantities();
    return onItsWay;
  });
  await cart.setCartProducts();
  expect(shown()).toBe('rice 3, salt 1');
});

it('leaves out what was taken out while its quantity was on the way', async () => {
  const id = (await cart.addProductToCart(line('tea')))!;
  cart.changeQuantity(id, 2);
  await cart.deleteCartProduct(id);
  await cart.writeQuantities();
  expect([shown(), await kept()]).toEqual(['', '']);
});

it.each(['set', 'delete'] as const)('takes back what the shop could not %s', async write => {
  const id = (await cart.addProductToCart(line('tea')))!;
  vi.spyOn(TestBed.inject(Documents), write).mockRejectedValueOnce(new Error('unavailable'));
  const change = write === 'set' ? cart.addProductToCart(line('salt')) : cart.deleteCartProduct(id);
  await expect(change).rejects.toThrow('unavailable');
  expect([shown(), await kept()]).toEqual(['tea 1', 'tea 1']);
});

it.each([
  ['replace', 'saffron 1'],
  ['cancel', 'tea 1'],
])('asks before a seller who shares no cart takes the place of others: %s', async (role, left) => {
  TestBed.inject(VendorService).vendorSettings.set({ ...singleVendorSettings, exclusiveVendors: ['spices'] });
  const asked = answer(role);
  await cart.addProductToCart(line('tea'));
  await cart.addProductToCart(line('saffron', { vendorId: 'spices' }));
  expect(asked).toHaveBeenCalledTimes(1);
  expect([shown(), await kept()]).toEqual([left, left]);
});

it('is empty for the next person with this phone', async () => {
  await cart.addProductToCart(line('tea'));
  const left = phone.next('auth:signedOut');
  await phone.ask('auth:logoutSuccess', 'auth:logout');
  await left;
  expect(cart.products()).toEqual([]);
});
