import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { Bus } from '#app/bus/bus';
import { NativeApp } from '#app/platform/device/native-app';
import { Platform } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import TabsPage from './tabs.page.ts';

@Component({ template: '' })
class AnyPage {}

const presentToast = vi.fn(async () => undefined);
const exit = vi.fn();

const tabRoutes = [
  'shop-categories all-categories user-order-history chat-bot all-offers',
  'admin-orders admin-home admin-allusers delivery-orders vendor-orders',
]
  .join(' ')
  .split(' ');

async function open(role: string | undefined) {
  const signInGate = { getStorageUid: async () => 'u1', getStorageRole: async () => role };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        {
          path: 'tabs/tabs',
          component: TabsPage,
          children: tabRoutes.map(path => ({ path, component: AnyPage })),
        },
      ]),
      { provide: Dialogs, useValue: { presentToast } },
      { provide: SignInGate, useValue: signInGate },
      { provide: NativeApp, useValue: { exit } },
      { provide: LabelService, useValue: { labels: { TABS: { exit_app_msg: 'Once more' } } } },
    ],
  });
  const harness = await RouterTestingHarness.create();
  const page = await harness.navigateByUrl('tabs/tabs/shop-categories', TabsPage);
  page.ionViewWillEnter();
  await harness.fixture.whenStable();
  const bar = () =>
    [...harness.fixture.nativeElement.querySelectorAll('ion-tab-button')].map(tab => tab.textContent.trim());
  return { harness, bar, bus: TestBed.inject(Bus), store: TestBed.inject(LocalStore) };
}

/** Simulates the hardware back button the way Ionic reports it. */
function pressBack() {
  const register = (_: number, handler: (next: () => void) => unknown) => void handler(() => undefined);
  TestBed.inject(Platform).backButton.next({ register } as never);
}

it.each([
  ['user', ['TABS.home', 'TABS.categories', 'TABS.orders', 'TABS.chat', 'TABS.offers']],
  ['admin', ['TABS.home', 'TABS.orders', 'TABS.messages', 'TABS.users']],
  ['deliveryAgent', ['TABS.home', 'TABS.orders']],
  ['vendor', ['TABS.home', 'TABS.orders', 'TABS.chat']],
  ['unknownRole', ['TABS.home']],
  ['manager', []],
  [undefined, []],
])('%s sees the tabs %j', async (role, labels) => {
  expect((await open(role)).bar()).toEqual(labels);
});

it.each([
  [0, undefined],
  [99, '99'],
  [100, '99+'],
  [undefined, undefined],
])('shows %s unread messages as %s until sign-out', async (count, badge) => {
  const { harness, bar, bus } = await open('user');
  const shown = () => harness.fixture.nativeElement.querySelector('ion-badge')?.textContent;
  bus.publish('chat:publishUnreadMsgOfAdmin', count);
  await harness.fixture.whenStable();
  expect(shown()).toBe(badge);

  bus.publish('makeUnreadAdminMsgsZero');
  await harness.fixture.whenStable();
  expect(bar()).toEqual([]);
  bus.publish('auth:roleOnAuthState', 'vendor');
  await harness.fixture.whenStable();
  expect(bar()).toEqual(['TABS.home', 'TABS.orders', 'TABS.chat']);
});

it('moves one tab left on each back press, and exits after two quick presses on the home tab', async () => {
  const { harness, store } = await open('user');
  const waitForTab = (tab: string) => vi.waitFor(async () => expect(await store.get('tabsRoute')).toBe(tab));
  await harness.navigateByUrl('tabs/tabs/all-offers');
  await waitForTab('all-offers');
  for (const tab of ['chat-bot', 'user-order-history', 'all-categories', 'shop-categories']) {
    pressBack();
    await waitForTab(tab);
  }

  vi.useFakeTimers({ toFake: ['Date'] });
  pressBack();
  expect(presentToast).toHaveBeenCalledWith('Once more', 2000, 'exit-app-toast');
  vi.advanceTimersByTime(2000);
  pressBack();
  expect(exit).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1999);
  pressBack();
  expect(exit).toHaveBeenCalled();
});

it('forwards leave and enter events to the active tab page', async () => {
  const { harness } = await open('user');
  const tabs = harness.routeDebugElement?.componentInstance as TabsPage;
  const openPage = harness.fixture.nativeElement.querySelector('ion-tabs .ion-page') as HTMLElement;
  const received: string[] = [];
  for (const event of ['ionViewWillLeave', 'ionViewWillEnter'])
    openPage.addEventListener(event, () => received.push(event));
  tabs.ionViewWillLeave();
  tabs.ionViewWillEnter();
  expect(received).toEqual(['ionViewWillLeave', 'ionViewWillEnter']);
});
