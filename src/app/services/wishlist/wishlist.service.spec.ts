import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { WishlistService } from './wishlist.service.ts';

let shop: BackendProcess;
let phone: TestApp;
let wishlist: WishlistService;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  await phone.signIn('+911000000007');
  wishlist = TestBed.inject(WishlistService);
});

it('keeps a heart, and lets it go again', async () => {
  await shop.put('products/tea', { prodName: 'tea', status: true });
  const [liked] = await phone.ask(
    'wishlist:allWishlistProducts',
    'wishlist:heartClicked',
    'tea',
    'not_in_list',
  );
  expect([wishlist.productIds(), liked.map(({ id }) => id)]).toEqual([['tea'], ['tea']]);
  const [left] = await phone.ask('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'in_list');
  expect([wishlist.productIds(), left]).toEqual([[], []]);
});

it('keeps a heart that is tapped while the list is on its way', async () => {
  let arrive = () => {};
  const onItsWay = new Promise<never[]>(resolve => (arrive = () => resolve([])));
  const list = vi.spyOn(phone.documents, 'list').mockReturnValueOnce(onItsWay);
  TestBed.inject(Bus).publish('wishlist:getWishlist');
  await vi.waitFor(() => expect(list).toHaveBeenCalled());
  await phone.ask('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  arrive();
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(3)); // asked once more
  expect(wishlist.productIds()).toEqual(['tea']);
  await phone.ask('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'in_list');
});

it('turns a heart back that the shop could not keep', async () => {
  vi.spyOn(phone.documents, 'add').mockRejectedValueOnce(new Error('unavailable'));
  const failed = phone.ask('requestFailed', 'wishlist:heartClicked', 'tea', 'not_in_list');
  await vi.waitFor(() => expect(wishlist.productIds()).toEqual(['tea']));
  await failed;
  expect(wishlist.productIds()).toEqual([]);
});

it('lets a product go from the list at once, and back when the shop could not', async () => {
  await phone.ask('wishlist:allWishlistProducts', 'wishlist:heartClicked', 'tea', 'not_in_list');
  vi.spyOn(phone.documents, 'batch').mockRejectedValueOnce(new Error('unavailable'));
  const failed = phone.ask('requestFailed', 'wishlist:deleteProduct', 'tea');
  expect(wishlist.goneProductIds()).toEqual(['tea']);
  await failed;
  expect([wishlist.goneProductIds(), wishlist.productIds()]).toEqual([[], ['tea']]);

  const [left] = await phone.ask('wishlist:allWishlistProducts', 'wishlist:deleteProduct', 'tea');
  expect([left, wishlist.productIds()]).toEqual([[], []]);
  await vi.waitFor(() => expect(wishlist.goneProductIds()).toEqual([]));
});
