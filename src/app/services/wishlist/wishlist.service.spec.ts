import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { WishlistService } from './wishlist.service.ts';

let backend: BackendProcess;
let app: TestApp;
let wishlist: WishlistService;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  await app.signIn('+911000000007');
  wishlist = TestBed.inject(WishlistService);
});

it('adds and removes a product', async () => {
  await backend.put('products/tea', { prodName: 'tea', status: true });
  const [products] = await app.request(
    'wishlist:allWishlistProducts',
    'wishlist:heartClicked',
    'tea',
    'not_in_list',
  );
  expect([wishlist.productIds(), products.map(({ id }) => id)]).toEqual([['tea'], ['tea']]);
  const [remaining] = await app.request(
    'wishlist:allWishlistProducts',
    'wishlist:heartClicked',
    'tea',
    'in_list',
  );
  expect([wishlist.productIds(), remaining]).toEqual([[], []]);
});

it('removes a product at once that was stored twice, for example after a lost response', async () => {
  for (const id of ['one', 'two'])
    await backend.put(`users/demo-shopper-3/wishlist/${id}`, { productId: 'tea' });
  await wishlist.getWishlist();
  await app.request('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'in_list');
  expect(wishlist.productIds()).toEqual([]);
});

it('keeps a product that is added while the list is loading', async () => {
  let respond = () => {};
  const pendingResponse = new Promise<never[]>(resolve => (respond = () => resolve([])));
  const list = vi.spyOn(app.documents, 'list').mockReturnValueOnce(pendingResponse);
  TestBed.inject(Bus).publish('wishlist:getWishlist');
  await vi.waitFor(() => expect(list).toHaveBeenCalled());
  await app.request('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  respond();
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(3)); // the list was reloaded
  expect(wishlist.productIds()).toEqual(['tea']);
  await app.request('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'in_list');
});

it('stores neither of two quick taps on the heart', async () => {
  const bus = TestBed.inject(Bus);
  const add = app.documents.add.bind(app.documents);
  vi.spyOn(app.documents, 'add').mockImplementationOnce(async (...args) => {
    await new Promise(resolve => setTimeout(resolve, 300)); // a slow connection
    return add(...args);
  });
  await Promise.all([
    bus.request('wishlist:heartClicked', 'tea', 'not_in_list'),
    bus.request('wishlist:heartClicked', 'tea', 'in_list'),
  ]);
  expect(await backend.list('users/demo-shopper-3/wishlist')).toEqual({});
  expect(wishlist.productIds()).toEqual([]);
});

it('rolls back an addition when the write fails', async () => {
  vi.spyOn(app.documents, 'add').mockRejectedValueOnce(new Error('unavailable'));
  const failed = app.request('requestFailed', 'wishlist:heartClicked', 'tea', 'not_in_list');
  await vi.waitFor(() => expect(wishlist.productIds()).toEqual(['tea']));
  await failed;
  expect(wishlist.productIds()).toEqual([]);
});

it('hides a deleted product immediately, and restores it when the write fails', async () => {
  await app.request('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  vi.spyOn(app.documents, 'batch').mockRejectedValueOnce(new Error('unavailable'));
  const failed = app.request('requestFailed', 'wishlist:deleteProduct', 'tea');
  expect(wishlist.removedProductIds()).toEqual(['tea']);
  await failed;
  expect([wishlist.removedProductIds(), wishlist.productIds()]).toEqual([[], ['tea']]);

  const [remaining] = await app.request('wishlist:allWishlistProducts', 'wishlist:deleteProduct', 'tea');
  expect([remaining, wishlist.productIds()]).toEqual([[], []]);
  await vi.waitFor(() => expect(wishlist.removedProductIds()).toEqual([]));
});
