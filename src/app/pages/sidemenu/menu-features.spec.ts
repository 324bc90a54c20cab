import { TestBed } from '@angular/core/testing';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { BrandsService } from '#app/services/brands/brands.service';
import { ContactInfo } from '#app/services/shared/contact-info';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { MenuFeaturesCache } from './menu-features.ts';

it('keeps a feature while its switch cannot be read, and drops it when the switch is gone', async () => {
  const read = vi.fn<() => Promise<object | undefined>>().mockResolvedValue({ isActive: true });
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: { read } },
      { provide: ConfigService, useValue: { environment: { subscriptionFeature: true } } },
      { provide: NativeApp, useValue: {} },
      { provide: ErrorLog, useValue: { guard: ErrorLog.prototype.guard, log: vi.fn() } },
      { provide: BrandsService, useValue: { getAllBrandsForSideMenu: async () => [] } },
      { provide: ContactInfo, useValue: { getFaqData: async () => ({}) } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasGeocoder: () => true } },
    ],
  });
  const features = TestBed.inject(MenuFeaturesCache);
  await features.refresh();
  read.mockRejectedValue(new Error('offline'));
  await features.refresh();
  expect(features.all()).toMatchObject({ isSubscriptionActive: true });
  read.mockResolvedValue(undefined);
  await features.refresh();
  expect(features.all()).toMatchObject({ isSubscriptionActive: false, subscriptionFeature: true });
});
