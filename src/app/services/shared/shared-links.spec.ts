import { TestBed } from '@angular/core/testing';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { ShareSheet } from '#app/platform/device/share-sheet';
import { SharedLinks } from './shared-links.ts';

it.each([
  ['/product-details/tea/', 'https://shop.example/product-details/tea/'],
  ['https://elsewhere.example/', 'https://elsewhere.example/'],
  [undefined, undefined],
])('shares %s as %s', async (link, url) => {
  const open = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: BACKEND_URL, useValue: 'https://shop.example' },
      { provide: ShareSheet, useValue: { open, isSupported: true } },
    ],
  });
  await TestBed.inject(SharedLinks).socialShare('Look', undefined, undefined, link, 'all');
  expect(open).toHaveBeenCalledWith(expect.objectContaining({ url }));
});
