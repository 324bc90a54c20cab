import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import { ConfigService } from '#app/platform/config/config.service';
import { ShareSheet } from '#app/platform/device/share-sheet';
import { LabelService } from '#app/platform/labels/label.service';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { SharedLinks } from '#app/services/shared/shared-links';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { ProductSharing } from './product-sharing.ts';

it.each([
  'Cotton<br />Wash &amp; dry',
  'Cotton<br>Wash &amp; dry',
  '<p>Cotton</p><p>Wash &amp; <b>dry</b></p>',
])('keeps the lines of the shared description %s', async prodDesc => {
  const socialShare = vi.fn();
  const labels = { PRODUCT_DETAILS: { share_product_description: 'Description' }, SHARED: {} };
  const present = ({ buttons }: { buttons: { text: string; handler: () => void }[] }) =>
    buttons.find(({ text }) => text === 'Description')!.handler();
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment: { shareCatalogue: true } } },
      { provide: LabelService, useValue: { labels } },
      { provide: SharedLinks, useValue: { socialShare } },
      { provide: ActionSheets, useValue: { present } },
      { provide: ShareSheet, useValue: { isSupported: true } },
    ],
  });
  await TestBed.inject(ProductSharing).share({ prodDesc } as Product, undefined);
  expect(socialShare.mock.lastCall?.[0]).toBe('Cotton\nWash & dry\n');
});

describe('the message', () => {
  showLabelParameters();

  it.each([
    [{}, 49.5, 'PRODUCT_DETAILS.at Shirt Velmora $49.50'],
    [{ isPriceList: true }, 49.5, 'PRODUCT_DETAILS.starting_from Shirt Velmora $49.50'],
    [{}, undefined, 'PRODUCT_DETAILS.on Shirt Velmora'],
  ])(
    'names the product, the shop and the price that the user may see: %j %s',
    async (fields, price, offer) => {
      const socialShare = vi.fn();
      const environment = { storeName: 'Velmora' };
      TestBed.configureTestingModule({
        providers: [
          { provide: ConfigService, useValue: { environment } },
          { provide: SharedLinks, useValue: { socialShare } },
          { provide: ShareSheet, useValue: { isSupported: true } },
        ],
      });
      const product = { prodName: 'Shirt', dynamicLink: 'https://shop.example/shirt', ...fields } as Product;
      await TestBed.inject(ProductSharing).share(product, price);
      expect(socialShare.mock.lastCall?.[0]).toBe(`PRODUCT_DETAILS.check_out_this_product\n${offer}\n`);
    },
  );
});

it('shares the link, without asking what to share, in a browser without a share sheet', async () => {
  const copyLink = vi.spyOn(SharedLinks.prototype, 'copyLink').mockResolvedValue();
  const present = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment: { shareCatalogue: true } } },
      { provide: ActionSheets, useValue: { present } },
      { provide: ShareSheet, useValue: { isSupported: false } },
    ],
  });
  await TestBed.inject(ProductSharing).share(
    { dynamicLink: 'https://shop.example/tea' } as Product,
    undefined,
  );
  expect(copyLink).toHaveBeenCalledWith('https://shop.example/tea');
  expect(present).not.toHaveBeenCalled();
});
