import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { ResolvedSection } from '#domain/page/resolved-section';
import type { WithId } from '#domain/cloud/values';
import type { Region } from '#domain/region/region';
import type { Role } from '#domain/user/role';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import { AlertController } from '#app/platform/ionic';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { LanguageService } from '#app/services/language/language.service';
import { PromoPopupService } from '#app/services/promo-popup/promo-popup.service';
import { CurrentUser } from '#app/services/user/current-user';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import ShopCategoriesPage from './shop-categories.page.ts';

const openModal = vi.fn();
const getSections = vi.fn();
let records: Record<string, object>;

beforeEach(() => {
  vi.resetAllMocks();
  getSections.mockResolvedValue(undefined);
  records = {};
});
showLabelParameters();

const read = async (path: string) => records[path];

const open = ({ providers = [], ...options }: ScreenOptions = {}) =>
  openScreen(ShopCategoriesPage, {
    ...options,
    providers: [
      ...providers,
      {
        provide: Documents,
        useValue: { read, readFields: read, list: async () => [], watch: () => ({ stop: () => {} }) },
      },
      { provide: ModalPages, useValue: { open: openModal } },
      { provide: WidgetsService, useValue: { getSections } },
    ],
  });

const managers = 'features/managers/managersList/u1';
const vendors = 'features/multiVendor/vendors/u1';

it.each<[Role, Record<string, object>, string | undefined, string]>([
  ['manager', { [managers]: { active: true, permissions: [] } }, undefined, 'active'],
  ['manager', { [managers]: { active: false } }, 'manager_not_allowed', 'deactivated'],
  ['manager', {}, 'some_issue_msg', 'without a record'],
  ['vendor', { [vendors]: { active: false } }, 'manager_not_allowed', 'deactivated'],
  ['vendor', {}, undefined, 'without a record'],
  ['user', {}, undefined, 'not staff'],
])('a %s with the records %j gets the exit alert %s (%s)', async (role, staff, expectedAlert) => {
  const { emit } = await open({ stored: { uid: 'u1' } });
  const exitAppAlert = vi.spyOn(TestBed.inject(Dialogs), 'exitAppAlert').mockResolvedValue();
  records = staff;
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  await emit('auth:roleOnAuthState', role);
  await vi.advanceTimersByTimeAsync(500);
  expect(exitAppAlert.mock.calls).toEqual(expectedAlert ? [[expectedAlert]] : []);
});

it('also checks staff who signed in before the page was created', async () => {
  const user = Object.assign(new CurrentUser(), { uid: 'u1', role: 'manager' });
  await open({ stored: { uid: 'u1' }, providers: [{ provide: CurrentUser, useValue: user }] });
  const exitAppAlert = vi.spyOn(TestBed.inject(Dialogs), 'exitAppAlert').mockResolvedValue();
  await vi.waitFor(() => expect(exitAppAlert).toHaveBeenCalledWith('some_issue_msg'));
});

it('closes the exit alert, also one that is still opening, when a later check finds the vendor active', async () => {
  let finishPresenting = () => {};
  const present = () => new Promise<void>(resolve => (finishPresenting = resolve));
  const alert = { present, dismiss: vi.fn(), onDidDismiss: () => new Promise(() => {}) };
  const providers = [{ provide: AlertController, useValue: { create: async () => alert } }];
  const { emit } = await open({ stored: { uid: 'u1' }, providers });
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  for (const active of [false, true]) {
    records = { [vendors]: { active } };
    await emit('auth:roleOnAuthState', 'vendor');
    await vi.advanceTimersByTimeAsync(500);
  }
  finishPresenting();
  await vi.waitFor(() => expect(alert.dismiss).toHaveBeenCalled());
});

const textSection = (description: string): ResolvedSection => ({
  widgetType: 'text-block',
  widgetID: 'w1',
  sectionName: 'About us',
  location: 'app',
  widget: { description },
});

it('shows the cached sections until the server responds, and when the request fails', async () => {
  let respond = (_: unknown) => {};
  getSections.mockReturnValueOnce(new Promise(resolve => (respond = resolve)));
  const stored = { homePage: [textSection('Yesterday')] };
  const { page, settled } = await open({ stored });
  expect(page.textContent).toContain('Yesterday');
  respond({ pageName: '', sections: [textSection('Today')] });
  await settled();
  expect(page.textContent).toContain('Today');

  TestBed.resetTestingModule();
  getSections.mockResolvedValue(undefined);
  expect((await open({ stored })).page.textContent).toContain('Yesterday');
});

it('keeps showing and storing a section that could not be read again', async () => {
  const { widget: _, ...unread } = { ...textSection('Yesterday'), hasFailed: true as const };
  getSections.mockResolvedValue({ pageName: '', sections: [unread] });
  const { page } = await open({ stored: { homePage: [textSection('Yesterday')] } });
  expect(page.textContent).toContain('Yesterday');
  expect(localStorage['CapacitorStorage.homePage']).toContain('Yesterday');

  TestBed.resetTestingModule();
  await open();
  expect(localStorage['CapacitorStorage.homePage']).toBeUndefined();
});

it("keeps none of a user's sections after the sign-out, also if the page cannot be read then", async () => {
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('For Asha')] });
  const { emit, page } = await open({ stored: { uid: 'asha' } });
  expect(page.textContent).toContain('For Asha');
  localStorage.clear();
  getSections.mockResolvedValue(undefined);
  await emit('auth:roleOnAuthState', 'user');
  expect(page.textContent).not.toContain('For Asha');
  expect(localStorage['CapacitorStorage.homePage'] ?? '').not.toContain('For Asha');
});

it('loads a section that could not be read when the connection is back', async () => {
  const unread = { ...textSection(''), widgetID: 'w2', hasFailed: true as const };
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Today'), unread] });
  const { page, settled } = await open();
  const { isOffline } = TestBed.inject(Connectivity);
  isOffline.set(true);
  await settled();
  const read = { ...textSection('Open until nine'), widgetID: 'w2' };
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Today'), read] });
  isOffline.set(false);
  await vi.waitFor(() => expect(page.textContent).toContain('Open until nine'));
});

it('loads a section that could not be read after a while', async () => {
  const unread = { ...textSection(''), widgetID: 'w2', hasFailed: true as const };
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Today'), unread] });
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  const { page } = await open();
  const read = { ...textSection('Open until nine'), widgetID: 'w2' };
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Today'), read] });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(page.textContent).toContain('Open until nine');
});

it('offers a retry when no sections could be loaded', async () => {
  const { page, press } = await open();
  expect(page.textContent).toContain('SHOP_CATEGORIES.no_sections');
  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Here we are')] });
  await press('app-empty-state ion-button');
  expect(page.textContent).toContain('Here we are');
});

it('says at once that a first start has no connection, and loads the page when it is back', async () => {
  getSections.mockReturnValue(new Promise(() => {}));
  const { page, settled } = await open();
  const { isOffline } = TestBed.inject(Connectivity);
  isOffline.set(true);
  await settled();
  expect(page.textContent).toContain('SHOP_CATEGORIES.no_sections');

  getSections.mockResolvedValue({ pageName: '', sections: [textSection('Here we are')] });
  records = { 'settings/store': { notificationMessage: 'Free delivery today' } };
  isOffline.set(false);
  await vi.waitFor(() => expect(page.textContent).toContain('Here we are'));
  await vi.waitFor(() => expect(page.textContent).toContain('Free delivery today'));
});

it('does not blame the network for a home page without sections', async () => {
  getSections.mockResolvedValue({ pageName: '', sections: [] });
  // No server answers the app's connection, which reports that sooner or later.
  const online = { isOffline: Object.assign(signal(false), { set: () => {} }) };
  const connectivity = { ...online, onReconnect: () => {}, retryFailed: () => {} };
  const { page } = await open({ providers: [{ provide: Connectivity, useValue: connectivity }] });
  expect(page.textContent).toContain('SHARED.no_data_to_show');
});

it.each([
  ['opens the sign-in for a guest', undefined, false],
  ['sends the request for a signed-in user', 'u1', true],
])('the request-prices button %s', async (_, uid, isRequestSent) => {
  const { find, press, published } = await open({
    environment: { priceReqFeature: true },
    stored: uid ? { uid } : {},
  });
  const signIn = vi.spyOn(TestBed.inject(SignInGate), 'openLoginModal').mockResolvedValue();
  expect(find('.cart')).toBeNull();
  await press('ion-footer ion-button');
  expect(signIn).toHaveBeenCalledTimes(isRequestSent ? 0 : 1);
  expect(published.mock.calls.some(([topic]) => topic === 'price-req:sendPriceRequest')).toBe(isRequestSent);
});

const north = { id: 'north', name: 'North', pincode: 682001, vendorId: null };
const regions = [{ id: 'north', name: 'North' }] as WithId<Region>[];

it.each([
  ['without a region is prompted to select one', null, { closeIcon: false, isRegionDeleted: false }],
  ['whose region was deleted is prompted for another', { ...north, id: 'south' }, { isRegionDeleted: true }],
  ['whose region still exists is not prompted', north, undefined],
  ['whose region was renamed sees its new name', { ...north, name: 'Old town' }, undefined],
])('a customer %s', async (_, region, modalProps) => {
  openModal.mockResolvedValue(north);
  const { emit, find, published } = await open({
    environment: { multiRegion: true },
    stored: { uid: 'u1', userRole: 'user', region },
  });
  expect(published).toHaveBeenCalledWith('multi-region:getActiveStatus');
  await emit('multi-region:publishActiveStatus', { active: true });
  await emit('multi-region:publishAllActiveRegions', regions);
  await emit('multi-region:publishAllActiveRegions', regions);
  expect(openModal.mock.calls).toEqual(
    modalProps
      ? [['region-modal', expect.objectContaining({ componentProps: expect.objectContaining(modalProps) })]]
      : [],
  );
  expect(find('.location').textContent).toContain('North, 682001');
  expect(getSections).toHaveBeenCalledTimes(modalProps ? 2 : 1);
});

it.each([
  ['shows the promo popup to a guest who has chosen a language', { appLang: 'de' }, 2, 1],
  ['shows the promo popup to a guest if the shop has one language', {}, 1, 1],
  ['skips the promo popup while a guest still has to choose a language', {}, 2, 0],
])('%s', async (_, stored, languages, popupCount) => {
  const popup = { active: true, banner: { url: '/mangoes.jpg' } };
  await openScreen(ShopCategoriesPage, {
    stored,
    providers: [
      { provide: LanguageService, useValue: { getAddedLanguages: async () => Array(languages).fill({}) } },
      { provide: ModalPages, useValue: { open: openModal } },
      { provide: PromoPopupService, useValue: { getPopupData: async () => popup } },
    ],
  });
  expect(openModal.mock.calls.filter(([screen]) => screen === 'promo-popup')).toHaveLength(popupCount);
});
