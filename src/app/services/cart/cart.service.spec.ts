import { TestBed } from '@angular/core/testing';
import type { CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { createCartItem } from '#domain/cart/create-cart-item';
import { builtInEnvironment } from '#domain/config/environment';
import { createMembershipItem } from '#domain/membership/membership-item';
import type { PriceListEntry, Product } from '#domain/product/product';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import { createPlan } from '#domain/subscription/subscription-plan';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { packWith, productWith } from '#testing/product';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { Dialogs } from '../dialogs/dialogs.ts';
import { SharedProducts } from '../shared/shared-products.ts';
import { loseNextResponse, TestApp } from '../testing/test-app.ts';
import { CartPricing } from './cart-pricing.ts';
import { CartRefresh } from './cart-refresh.ts';
import { CartService } from './cart.service.ts';

let backend: BackendProcess;
let app: TestApp;
let uid: string;
let cart: CartService;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  uid = await app.signIn('+911000000007');
  cart = TestBed.inject(CartService);
  await cart.resetCart();
  await vi.waitFor(() => expect(cart.products()).toEqual([]));
});

const product = (id: string, fields: Partial<Product> = {}) => ({
  id,
  ...productWith({ prodPrice: 10, discountedPrice: 10, ...fields }),
});
const cartItem = (id: string, fields?: Partial<Product>): CartItem =>
  createCartItem(product(id, fields), {}, TestBed.inject(SharedProducts).pricingContext());

const summarize = (items: readonly CartItem[]) =>
  items
    .map(({ productId, quantity }) => `${productId} ${quantity}`)
    .sort()
    .join(', ');
const products = () => cart.products()!;
const localCart = () => summarize(products());
const serverCart = async () => summarize(await cart.fetchCartProducts());

it('persists added items on the server', async () => {
  for (const id of ['tea', 'salt', 'rice']) await cart.addProductToCart(cartItem(id));
  await cart.deleteCartProduct(products()[2]!.id);
  const ids = (await cart.fetchCartProducts()).map(({ productId }) => productId);
  expect(ids).toEqual(['tea', 'salt']);
  expect(localCart()).toBe('salt 1, tea 1');
  expect(await serverCart()).toBe(localCart());
  const [first] = await app.documents.list(`users/${uid}/cart`);
  expect(first).toMatchObject({ price: 10, status: true, maxQty: 0 });
});

it('does not bring back an item whose deletion fails after its user was signed out', async () => {
  await cart.addProductToCart(cartItem('tea'));
  vi.spyOn(app.documents, 'delete').mockImplementationOnce(async () => {
    TestBed.inject(Bus).publish('auth:signedOut');
    throw new ApiError('denied');
  });
  await expect(cart.deleteCartProduct(products()[0]!.id)).rejects.toThrow();
  expect(cart.products()).toBeUndefined();
});

it('adds each product and pack only once', async () => {
  const dialog = vi.spyOn(TestBed.inject(Dialogs), 'presentDialog').mockResolvedValue({ role: 'cancel' });
  const [half, whole] = [packWith(), packWith({ weight: '1 kg' })];
  const rice = product('rice', { isPriceList: true, priceList: [half, whole] });
  const pricing = TestBed.inject(SharedProducts).pricingContext();
  await cart.addProductToCart(createCartItem(rice, { entry: half }, pricing));
  await cart.addProductToCart(createCartItem(rice, { entry: whole }, pricing));
  expect(dialog).not.toHaveBeenCalled();
  expect(await cart.addProductToCart(createCartItem(rice, { entry: half }, pricing))).toBeUndefined();
  expect(dialog).toHaveBeenCalledTimes(1);
  expect(await serverCart()).toBe('rice 1, rice 1');
});

it('adds a product next to a subscription to it', async () => {
  await cart.addProductToCart({ ...cartItem('milk'), orderType: 'subscription' });
  expect(await cart.addProductToCart(cartItem('milk'))).toBeDefined();
  expect(await serverCart()).toBe('milk 1, milk 1');
});

const half = packWith({ weight: '500g' });
const whole = packWith({ weight: '1 kg', price: 180 });
const slabs: Partial<Product> = {
  priceSlabs: { active: true, singleSlabs: [{ qty: [2, 9], price: 8, mrp: 10 }] },
};
const inPacks = (...priceList: PriceListEntry[]): Partial<Product> => ({ isPriceList: true, priceList });

it.each<[string, added: Partial<Product>, current: Partial<Product>, isTold: boolean, description?: string]>([
  ['the price', {}, { prodPrice: 12, discountedPrice: 12 }, true],
  ['the price of a pack', inPacks(half), inPacks({ ...half, price: 110, discountedPrice: 110 }), true],
  [
    'the name of a pack',
    inPacks(half),
    inPacks({ ...half, weight: '500 g', formerNames: ['500g'] }),
    false,
    '500 g',
  ],
  ['the order of the packs', inPacks(half, whole), inPacks(whole, half), false],
  ['a price slab that the line has reached', {}, slabs, false],
  ['that the product is available again', { status: false }, { status: true }, false],
  [
    'the name, description and picture',
    {},
    { prodName: 'Mocha', prodDesc: 'Dark', coverPic: { url: 'mocha.jpg' } as never },
    false,
  ],
])(
  'tells once that a price has changed, and of no other edit: %s',
  async (_, added, current, isTold, description) => {
    const { priceList } = added;
    const pricing = TestBed.inject(SharedProducts).pricingContext();
    const single = createCartItem(product('coffee', added), { entry: priceList?.[0] }, pricing);
    const line = { ...single, quantity: 2 };
    await backend.put('products/coffee', product('coffee', current));
    await cart.addProductToCart(line);
    const isUpdated = async () => {
      const refreshed = await TestBed.inject(CartRefresh).compareCartWithUpdatedCart(products());
      cart.refresh(refreshed!.cartList);
      const isChanged = TestBed.inject(CartPricing).takePriceChange() || refreshed!.cartUpdated;
      if (isChanged) await cart.saveCatalogData();
      return isChanged;
    };
    expect(await isUpdated()).toBe(isTold);
    expect(await isUpdated()).toBe(false);
    await vi.waitFor(async () =>
      expect(await cart.fetchCartProducts()).toMatchObject([
        { description: description ?? line.description, status: true },
      ]),
    );
  },
);

it('keeps the replaced items if the replacement fails', async () => {
  for (const id of ['tea', 'salt']) await cart.addProductToCart(cartItem(id));
  const [tea] = products();
  vi.spyOn(TestBed.inject(Documents), 'batch').mockRejectedValueOnce(new ApiError('unavailable'));
  await expect(cart.replaceCartProducts([tea!.id], cartItem('rice'))).rejects.toThrow();
  expect([localCart(), await serverCart()]).toEqual(['salt 1, tea 1', 'salt 1, tea 1']);

  await cart.replaceCartProducts([tea!.id], cartItem('rice'));
  expect(await serverCart()).toBe('rice 1, salt 1');
  await vi.waitFor(() => expect(localCart()).toBe('rice 1, salt 1'));
});

it('shows quantity changes immediately and writes only the last one', async () => {
  const id = (await cart.addProductToCart(cartItem('tea')))!;
  const staleItems = products();
  const update = vi.spyOn(app.documents, 'update');
  for (const quantity of [2, 3, 4]) cart.changeQuantity(id, quantity);
  expect([localCart(), await serverCart()]).toEqual(['tea 4', 'tea 1']);
  cart.refresh(staleItems);
  expect(localCart()).toBe('tea 4');
  await vi.waitFor(async () => expect(await serverCart()).toBe('tea 4'));
  expect(update).toHaveBeenCalledTimes(1);
});

it('follows what the customer changes in another window or on another device', async () => {
  const dialog = vi.spyOn(TestBed.inject(Dialogs), 'presentDialog').mockResolvedValue({ role: 'cancel' });
  const path = `users/${uid}/cart/tea` as const;
  await app.documents.set(path, cartItem('tea'));
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
  await cart.addProductToCart(cartItem('tea'));
  expect(dialog).toHaveBeenCalledTimes(1);
  await app.documents.update(path, { quantity: 3 });
  await vi.waitFor(() => expect(localCart()).toBe('tea 3'));
  await app.documents.delete(path);
  await vi.waitFor(() => expect(localCart()).toBe(''));
});

it('keeps its own changes when the server sends a cart without them', async () => {
  const watch = vi.spyOn(app.documents, 'watch').mockReturnValue({ stop: () => {} });
  const [tea, rice] = [
    await cart.addProductToCart(cartItem('tea')),
    await cart.addProductToCart(cartItem('rice')),
  ];
  TestBed.inject(Bus).publish('auth:roleOnAuthState', 'user');
  const findWatch = () => watch.mock.calls.find(([collection]) => collection === `users/${uid}/cart`);
  await vi.waitFor(() => expect(findWatch()).toBeDefined());
  const send = (items: readonly WithId<CartItem>[]) => findWatch()![2](items as never);
  const earlier = await cart.fetchCartProducts();
  send(earlier);

  cart.changeQuantity(rice!, 2);
  await cart.flushQuantities();
  await cart.deleteCartProduct(tea!);
  await cart.addProductToCart(cartItem('salt'));
  send([...earlier, { ...cartItem('oil'), id: 'oil' }]);
  expect(localCart()).toBe('oil 1, rice 2, salt 1');
  send(await cart.fetchCartProducts());
  expect(localCart()).toBe('rice 2, salt 1');

  cart.changeQuantity(rice!, 3);
  send(earlier.map(item => ({ ...item, quantity: 9 })));
  expect(localCart()).toBe('rice 3');
});

it('shows the stored quantity again if another one is rejected', async () => {
  const id = (await cart.addProductToCart(cartItem('tea')))!;
  cart.changeQuantity(id, 2.5);
  await cart.flushQuantities();
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
});

it('is empty after a reset, also if an item was still being added', async () => {
  const adding = cart.addProductToCart(cartItem('tea'));
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
  await cart.resetCart();
  await adding;
  expect([localCart(), await serverCart()]).toEqual(['', '']);
});

it('does not show an item deleted during the first load', async () => {
  for (const id of ['tea', 'salt']) await app.documents.set(`users/${uid}/cart/${id}`, cartItem(id));
  const response = await cart.fetchCartProducts();
  vi.spyOn(cart, 'fetchCartProducts').mockImplementationOnce(async () => {
    await cart.deleteCartProduct('tea');
    return response;
  });
  TestBed.inject(Bus).publish('auth:signedOut'); // discards the loaded cart
  await cart.ensureLoaded();
  expect(localCart()).toBe('salt 1');
});

it('does not restore an item deleted while its quantity write is pending', async () => {
  const id = (await cart.addProductToCart(cartItem('tea')))!;
  cart.changeQuantity(id, 2);
  await cart.deleteCartProduct(id);
  await cart.flushQuantities();
  expect([localCart(), await serverCart()]).toEqual(['', '']);
});

it.each(['set', 'delete'] as const)('rolls back when a %s fails', async write => {
  const id = (await cart.addProductToCart(cartItem('tea')))!;
  vi.spyOn(TestBed.inject(Documents), write).mockRejectedValueOnce(new Error('unavailable'));
  const change = write === 'set' ? cart.addProductToCart(cartItem('salt')) : cart.deleteCartProduct(id);
  await expect(change).rejects.toThrow('unavailable');
  expect(await serverCart()).toBe('tea 1');
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
});

it('shows a product that was stored although the response was lost', async () => {
  loseNextResponse(app, `users/${uid}/cart`);
  await expect(cart.addProductToCart(cartItem('tea'))).rejects.toThrow();
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
});

it.each([
  [true, 'saffron 1'],
  [false, 'tea 1'],
])('asks before an exclusive vendor’s product replaces the cart: %s', async (isConfirmed, expected) => {
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, multiVendor: true };
  await backend.put('features/multiVendor/vendors/spices', {
    name: 'Spices',
    active: true,
    isExclusive: true,
  });
  const dialog = vi.spyOn(TestBed.inject(Dialogs), 'presentAlertConfirm').mockResolvedValue(isConfirmed);
  await cart.addProductToCart(cartItem('tea'));
  await cart.addProductToCart(cartItem('saffron', { vendorId: 'spices' }));
  expect(dialog).toHaveBeenCalledTimes(1);
  expect(await serverCart()).toBe(expected);
  await vi.waitFor(() => expect(localCart()).toBe(expected));
});

it.each([
  ['on sale', { status: true }, true],
  ['switched off', { status: false }, false],
])('refreshes an option whose base product is %s', async (_, fields, status) => {
  const option = productWith({ ptype: 'child', parentId: 'shirt' });
  await backend.put('products/shirt', productWith(fields));
  await backend.put('products/shirt/options/red', option);
  const line = cartItem('red', option);
  const refreshed = await TestBed.inject(CartRefresh).compareCartWithUpdatedCart([line]);
  expect(refreshed).toMatchObject({ cartList: [{ productId: 'red', status }], cartUpdated: !status });
});

it('marks memberships and subscriptions as unavailable once the shop no longer has the feature', async () => {
  const membership = { active: true, name: 'Club', plans: [{ months: 12, price: 100, discountedPrice: 90 }] };
  const range = { min: 2, max: 10 };
  const subscription = { isActive: true, dailyDeliveries: range } as SubscriptionSettings;
  const milk = product('milk', { subscription: { isAllowed: true } as Product['subscription'] });
  await backend.put('features/membership', membership);
  await backend.put('settings/subscription', subscription);
  await backend.put('products/milk', milk);
  const plan = createPlan({ type: 'daily', length: 2, qtyPerDay: 1 });
  const lines = [
    createMembershipItem(membership, membership.plans[0]!, 'en'),
    createSubscriptionItem(milk, plan, subscription, TestBed.inject(SharedProducts).pricingContext()),
  ];
  for (const status of [true, false]) {
    await backend.change('settings/environment', { membership: status, subscriptionFeature: status });
    const refreshed = await TestBed.inject(CartRefresh).compareCartWithUpdatedCart(lines);
    expect(refreshed!.cartList).toMatchObject([{ status }, { status }]);
  }
});

it('is not known from the sign-out until the next user’s cart has loaded', async () => {
  await cart.addProductToCart(cartItem('tea'));
  const signedOut = app.next('auth:signedOut');
  await app.request('auth:logoutSuccess', 'auth:logout');
  await signedOut;
  expect(cart.products()).toBeUndefined();
  await app.signIn('+911000000007');
  await vi.waitFor(() => expect(localCart()).toBe('tea 1'));
});

it('shows a total again if the user signed out while its prices were loading', async () => {
  const pricing = TestBed.inject(CartPricing);
  const dropped = new Promise<never>(() => {}); // the connection drops the responses of a user who signs out
  const { documents } = app;
  const read = documents.read.bind(documents);
  const reading = vi
    .spyOn(documents, 'read')
    .mockImplementation((path: string) => (path === 'products/tea' ? dropped : read(path as never)));
  await cart.addProductToCart(cartItem('tea'));
  await vi.waitFor(() => expect(reading).toHaveBeenCalledWith('products/tea'));

  const signedOut = app.next('auth:signedOut');
  await app.request('auth:logoutSuccess', 'auth:logout');
  await signedOut;
  expect(pricing.isPending()).toBe(false);
  reading.mockRestore();
  await app.signIn('+911000000007');
  await vi.waitFor(() => expect(pricing.price()).toBe(10));
});
