import { TestBed } from '@angular/core/testing';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { BrandsService } from '#app/services/brands/brands.service';
import { ContactInfo } from '#app/services/shared/contact-info';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { MenuFeaturesCache } from './menu-features.ts';

const list = vi.fn<() => Promise<object[]>>();
const read = vi.fn<() => Promise<object | undefined>>();

const switches = [
  ...(['appointmentFeature', 'isMembership', 'isSubscriptionActive', 'isServiceActive'] as const),
  ...(['pickDropActive', 'subscriptionFeature'] as const),
];

function openMenu(environment = { subscriptionFeature: true }): MenuFeaturesCache {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: { list, read } },
      { provide: ConfigService, useValue: { environment } },
      { provide: NativeApp, useValue: {} },
      { provide: ErrorLog, useValue: { guard: ErrorLog.prototype.guard, log: vi.fn() } },
      { provide: BrandsService, useValue: { getAllBrandsForSideMenu: async () => [] } },
      { provide: ContactInfo, useValue: { getFaqData: async () => ({}) } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasGeocoder: () => true } },
      { provide: AdminSettingsService, useValue: { getStoreInfo: async () => undefined } },
    ],
  });
  return TestBed.inject(MenuFeaturesCache);
}

beforeEach(() => {
  localStorage.clear();
  read.mockResolvedValue({ isActive: true });
});

it('keeps a feature while its switch cannot be read, and drops it when the switch is gone', async () => {
  const features = openMenu();
  await features.refresh();
  read.mockRejectedValue(new Error('offline'));
  await features.refresh();
  expect(features.all()).toMatchObject({ isSubscriptionActive: true });
  read.mockResolvedValue(undefined);
  await features.refresh();
  expect(features.all()).toMatchObject({ isSubscriptionActive: false, subscriptionFeature: true });
});

it.each([
  ['user', ['appointmentFeature', 'isSubscriptionActive', 'isServiceActive', 'pickDropActive']],
  ['deliveryAgent', ['pickDropActive']],
  ['admin', ['subscriptionFeature']],
] as const)(
  'keeps what is in use in the menu of the role %s while the features are off',
  async (role, kept) => {
    read.mockResolvedValue({ isActive: false });
    for (const [own, isShown] of [[[{}], true] as const, [[], false] as const]) {
      list.mockResolvedValue([...own]);
      const features = openMenu({ subscriptionFeature: false });
      await TestBed.inject(LocalStore).set('uid', 'asha');
      await TestBed.inject(LocalStore).set('userRole', role);
      await features.refresh();
      const all = features.all()!;
      const shown = switches.filter(name => all[name]);
      expect(shown).toEqual(isShown ? kept : []);
    }
  },
);

it('knows no feature before all have been read, and those of the last time after a restart', async () => {
  let answer!: () => void;
  read.mockReturnValue(new Promise(resolve => (answer = () => resolve({ isActive: true }))));
  const features = openMenu();
  const refreshed = features.refresh();
  await new Promise(resolve => setTimeout(resolve));
  expect(features.all()).toBeUndefined();
  answer();
  await refreshed;
  expect(features.all()).toMatchObject({ isServiceActive: true });
  const restarted = openMenu();
  await vi.waitFor(() => expect(restarted.all()).toMatchObject({ isServiceActive: true }));
});

it('does not change the open menu, but the next time it opens', async () => {
  const features = openMenu();
  await features.refresh();
  features.setInUse(true);
  read.mockResolvedValue({ isActive: false });
  await features.refresh();
  expect(features.all()).toMatchObject({ isServiceActive: true });
  features.setInUse(false);
  expect(features.all()).toMatchObject({ isServiceActive: false });
});
