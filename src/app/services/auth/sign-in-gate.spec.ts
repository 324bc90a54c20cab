import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import type { Role } from '#domain/user/role';
import { productWith } from '#testing/product';
import { builtInEnvironment } from '#domain/config/environment';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { AlertController, type AlertOptions } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { CurrentUser } from '../user/current-user.ts';
import { SignInGate } from './sign-in-gate.ts';

/** Every label resolves to its own key: `SHARED.ok` is "ok". */
const echo = new Proxy({}, { get: (_, key) => key });
const alerts = { create: vi.fn() };
const modals = { create: vi.fn() };
let closeModal: () => void;

function setUp(environment = {}) {
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertController, useValue: alerts },
      { provide: ConfigService, useValue: { environment: { ...builtInEnvironment, ...environment } } },
      { provide: LabelService, useValue: { labels: { SHARED: echo } } },
      { provide: ModalPages, useValue: modals },
    ],
  });
  return { gate: TestBed.inject(SignInGate), store: TestBed.inject(LocalStore) };
}

const shownAlerts = () => alerts.create.mock.calls.map(([options]) => options as AlertOptions);
const signInOpened = () => modals.create.mock.calls.length > 0;

beforeEach(() => {
  vi.resetAllMocks();
  alerts.create.mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({}) });
  const closed = new Promise<void>(resolve => (closeModal = resolve));
  modals.create.mockResolvedValue({ present: async () => undefined, onDidDismiss: () => closed });
});

it.each<[Role | 'guest' | undefined, Partial<Product>, boolean, string | undefined]>([
  ['user', {}, true, undefined],
  [undefined, {}, true, undefined],
  ['guest', {}, false, 'sign-in'],
  ['admin', {}, false, 'admin_not_place_order_msg'],
  ['manager', {}, false, 'manager_not_place_order'],
  ['deliveryAgent', {}, false, 'delivery_agent_not_place_order'],
  ['vendor', {}, false, 'vendor_not_place_order'],
  ['guest', { inactiveByVendor: true }, false, 'vendor_product_inactive'],
  ['user', { status: false }, false, 'vendor_product_inactive'],
  ['user', { prodPrice: null, discountedPrice: null }, false, 'vendor_product_inactive'],
  // The shop takes no requests for quotation.
  [
    'user',
    { productType: 'quotation', prodPrice: null, discountedPrice: null },
    false,
    'vendor_product_inactive',
  ],
])('%s, product %j: can buy %s, shows %s', async (role, fields, canBuy, expected) => {
  const { gate, store } = setUp();
  if (role !== 'guest') await store.set('uid', 'u1');
  if (role && role !== 'guest') await store.set('userRole', role);
  closeModal();
  expect(await gate.checkCartAvailability(productWith(fields))).toBe(canBuy);
  expect(signInOpened() ? 'sign-in' : shownAlerts()[0]?.message).toBe(expected);
});

it('shows staff one alert on a double tap', async () => {
  const { gate, store } = setUp();
  const tapTwice = () => Promise.all([gate.checkLoginStatus('Sorry'), gate.checkLoginStatus('Sorry')]);
  await store.set('uid', 'u1');
  await store.set('userRole', 'manager');
  expect(await tapTwice()).toEqual([false, false]);
  expect(shownAlerts().map(({ message }) => message)).toEqual(['Sorry']);
});

it.each<[string, Role | undefined, result: boolean, alert?: string]>([
  ['closes the modal', undefined, false],
  ['signs in as a customer', 'user', true],
  ['signs in as staff', 'admin', false, 'admin_not_place_order_msg'],
])('lets the first tap of a guest go on after the sign-in: the guest %s', async (_, role, result, alert) => {
  const { gate, store } = setUp();
  const taps = Promise.all([gate.checkCartAvailability(), gate.checkCartAvailability()]);
  await vi.waitFor(() => expect(modals.create).toHaveBeenCalled());
  if (role) await store.set('uid', 'u1');
  closeModal();
  await new Promise(resolve => setTimeout(resolve));
  if (role) {
    await store.set('userRole', role);
    TestBed.inject(CurrentUser).role = role;
    TestBed.inject(Bus).publish('auth:roleOnAuthState', role);
  }
  expect(await taps).toEqual([result, false]);
  expect(modals.create).toHaveBeenCalledTimes(1);
  expect(shownAlerts()[0]?.message).toBe(alert);
});

it('blocks guests and unapproved users when app access requires approval', async () => {
  const { gate, store } = setUp({ appAccessOnApproval: true });
  vi.spyOn(TestBed.inject(Dialogs), 'presentLoading').mockResolvedValue();
  await gate.openLoginModal();
  vi.useFakeTimers();
  closeModal();
  await vi.advanceTimersByTimeAsync(2000);
  expect(shownAlerts()).toMatchObject([{ message: 'login_to_continue', backdropDismiss: false }]);

  await store.set('uid', 'u1');
  await store.set('accessByAdmin', false);
  TestBed.inject(CurrentUser).role = 'user';
  const dismiss = vi.fn();
  const onDidDismiss = () => new Promise(() => {});
  alerts.create.mockResolvedValue({ present: async () => undefined, dismiss, onDidDismiss });
  await gate.checkForAppAccesss();
  expect(shownAlerts()[1]).toMatchObject({ message: 'access_not_allowed_msg', backdropDismiss: false });
  expect(await gate.checkCartAvailability()).toBe(false);
  expect(dismiss).not.toHaveBeenCalled();

  await store.set('accessByAdmin', true);
  expect(await gate.checkCartAvailability()).toBe(true);
  await gate.checkForAppAccesss();
  expect(dismiss).toHaveBeenCalled();
});

it('does not block a customer who was approved since the last start', async () => {
  const { gate, store } = setUp({ appAccessOnApproval: true });
  await store.set('uid', 'u1');
  await store.set('accessByAdmin', false);
  const check = gate.checkForAppAccesss();
  await new Promise(resolve => setTimeout(resolve));
  await store.set('accessByAdmin', true);
  TestBed.inject(CurrentUser).role = 'user';
  TestBed.inject(Bus).publish('auth:roleOnAuthState', 'user');
  await check;
  expect(shownAlerts()).toEqual([]);
});

it.each<[string, Role, boolean | undefined]>([
  ['an administrator, who needs no approval', 'admin', false],
  ['a customer whose approval has not loaded yet', 'user', undefined],
])('does not block %s', async (_, role, accessByAdmin) => {
  const { gate, store } = setUp({ appAccessOnApproval: true });
  await store.set('uid', 'u1');
  await store.set('userRole', role);
  if (accessByAdmin !== undefined) await store.set('accessByAdmin', accessByAdmin);
  await gate.checkForAppAccesss();
  expect(shownAlerts()).toEqual([]);
});
