import { TestBed } from '@angular/core/testing';
import type { Role } from '#domain/user/role';
import { Bus } from '../../../bus/bus.ts';
import { Documents } from '../../../platform/cloud/documents.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { Store } from '../../../platform/store/store.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import { openScreen } from '../../testing/open-screen.ts';
import ShopCategoriesPage from './shop-categories.page.ts';

const labels = {
  SHARED: { some_issue_msg: 'broken' },
  SHOP_CATEGORIES: { manager_not_allowed: 'switched off' },
};
const managers = 'features/managers/managersList/u1';
const vendors = 'features/multiVendor/vendors/u1';

it.each<[Role, Record<string, object>, string | undefined, string]>([
  ['manager', { [managers]: { active: true, permissions: [] } }, undefined, 'who may use the app'],
  ['manager', { [managers]: { active: false } }, 'switched off', 'who was switched off'],
  ['manager', {}, 'broken', 'without a record'],
  ['vendor', { [vendors]: { active: false } }, 'switched off', 'who was switched off'],
  ['vendor', {}, undefined, 'without a record'],
  ['user', {}, undefined, 'who only shops'],
])('a %s with the records %j is told "%s": one %s', async (role, records, told) => {
  const exitAppAlert = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: { read: async (path: string) => records[path] } },
      { provide: LabelService, useValue: { labels } },
      { provide: SharedService, useValue: { exitAppAlert } },
    ],
  });
  await TestBed.inject(Store).set('uid', 'u1');
  TestBed.createComponent(ShopCategoriesPage);
  vi.useFakeTimers();
  TestBed.inject(Bus).publish('auth:roleOnAuthState', role);
  await vi.advanceTimersByTimeAsync(500);
  expect(exitAppAlert.mock.calls).toEqual(told ? [[told]] : []);
  vi.useRealTimers();
});

const introduced = { allowStoreInfo: true, storeInfo: '<p>Since 1987</p>' };

it.each([
  [
    'with a notice and an introduction',
    { ...introduced, notificationMessage: 'Late today' },
    'Late today',
    'Since 1987',
  ],
  ['without a notice', { ...introduced, notificationMessage: '' }, undefined, 'Since 1987'],
  ['with its introduction switched off', { ...introduced, allowStoreInfo: false }, undefined, 'no_sections'],
  ['that cannot be reached', undefined, undefined, 'no_sections'],
])('fronts a shop %s', async (_, store, notice, text) => {
  const { find } = await openScreen(ShopCategoriesPage, {
    providers: [{ provide: Documents, useValue: { read: async () => store } }],
  });
  await vi.waitFor(() => expect(find('.empty').textContent).toContain(text));
  expect(find('.notice')?.textContent.trim()).toBe(notice);
});
