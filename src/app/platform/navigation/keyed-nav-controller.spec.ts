import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { KeyedNavController } from './keyed-nav-controller.ts';

it.each([
  ['product-details', { productId: 'tea' }, '/product-details;of=tea;from=start'],
  [
    'admin-allusers-details',
    { uid: 'asha', activeTabIndex: 2 },
    '/admin-allusers-details;of=asha;from=start',
  ],
  ['search-items', { searchTxt: 'tea' }, '/search-items;of=tea;from=start'],
  ['add-brand', { brandData: { id: 'acme' } }, '/add-brand;of=acme;from=start'],
  ['add-brand', {}, '/add-brand'],
  ['user-cart', { isBuyNow: true }, '/user-cart'],
])('gives each record of "%s" its own URL, and so its own page instance', async (path, state, url) => {
  TestBed.configureTestingModule({
    providers: [KeyedNavController, provideRouter([{ path: '**', children: [] }])],
  });
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/start');
  await TestBed.inject(KeyedNavController).navigateForward(path, { state });
  expect(router.url).toBe(url);
});

it('opens the second of two shared products', async () => {
  TestBed.configureTestingModule({
    providers: [KeyedNavController, provideRouter([{ path: '**', children: [] }])],
  });
  const navigation = TestBed.inject(KeyedNavController);
  for (const productId of ['tea', 'coffee'])
    expect(await navigation.navigateRoot('product-details', { state: { productId } })).toBe(true);
});
