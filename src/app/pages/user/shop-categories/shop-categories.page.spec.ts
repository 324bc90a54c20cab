import { TestBed } from '@angular/core/testing';
import type { ResolvedSection } from '#domain/page/resolved-section';
import type { WithId } from '#domain/cloud/values';
import type { Region } from '#domain/region/region';
import type { Role } from '#domain/user/role';
import { Documents } from '#app/platform/cloud/documents';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LanguageService } from '#app/services/language/language.service';
import { PromoPopupService } from '#app/services/promo-popup/promo-popup.service';
import { SharedService } from '#app/services/shared/shared.service';
import { CurrentUser } from '#app/services/user/current-user';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import ShopCategoriesPage from './shop-categories.page.ts';

const ask = vi.fn();
const getSections = vi.fn();
let records: Record<string, object>;

beforeEach(() => {
  vi.resetAllMocks();
  getSections.mockResolvedValue(undefined);
  records = {};
});

const read = async (path: string) => records[path];

const open = ({ providers = [], ...situation }: ScreenOptions = {}) =>
  openScreen(ShopCategoriesPage, {
    ...situation,
    providers: [
      ...providers,
      { provide: Documents, useValue: { read, readFields: read, list: async () => [] } },
      { provide: ModalPages, useValue: { ask } },
      { provide: WidgetsService, useValue: { getSections } },
    ],
  });

const managers = 'features/managers/managersList/u1';
const vendors = 'features/multiVendor/vendors/u1';

it.each<[Role, Record<string, object>, string | undefined, string]>([
  ['manager', { [managers]: { active: true, permissions: [] } }, undefined, 'who may use the app'],
  ['manager', { [managers]: { active: false } }, 'manager_not_allowed', 'who was switched off'],
  ['manager', {}, 'some_issue_msg', 'without a record'],
  ['vendor', { [vendors]: { active: false } }, 'manager_not_allowed', 'who was switched off'],
  ['vendor', {}, undefined, 'without a record'],
  ['user', {}, undefined, 'who only shops'],
])('a %s with the records %j is told "%s": one %s', async (role, staff, told) => {
  const { hear } = await open({ stored: { uid: 'u1' } });
  const exitAppAlert = vi.spyOn(TestBed.inject(SharedService), 'exitAppAlert').mockResolvedValue();
  records = staff;
  await hear('auth:roleOnAuthState', role);
  await new Promise(resolve => setTimeout(resolve, 550));
  expect(exitAppAlert.mock.calls).toEqual(told ? [[told]] : []);
});

it('looks also at those who were signed in before the page was there', async () => {
  const person = Object.assign(new CurrentUser(), { uid: 'u1', role: 'manager' });
  await open({ stored: { uid: 'u1' }, providers: [{ provide: CurrentUser, useValue: person }] });
  const exitAppAlert = vi.spyOn(TestBed.inject(SharedService), 'exitAppAlert').mockResolvedValue();
  await vi.waitFor(() => expect(exitAppAlert).toHaveBeenCalledWith('some_issue_msg'));
});

const about = (description: string): ResolvedSection => ({
  widgetType: 'text-block',
  widgetID: 'w1',
  sectionName: 'About us',
  location: 'app',
  widget: { description },
});

it('shows what the phone remembers until the shop has answered, and goes on with it when nobody does', async () => {
  let answer = (_: unknown) => {};
  getSections.mockReturnValueOnce(new Promise(resolve => (answer = resolve)));
  const stored = { homePage: [about('Yesterday')] };
  const { page, settled } = await open({ stored });
  expect(page.textContent).toContain('Yesterday');
  answer({ pageName: '', sections: [about('Today')] });
  await settled();
  expect(page.textContent).toContain('Today');

  TestBed.resetTestingModule();
  getSections.mockResolvedValue(undefined);
  expect((await open({ stored })).page.textContent).toContain('Yesterday');
});

it('lets people ask again when nothing came', async () => {
  const { page, press } = await open();
  expect(page.textContent).toContain('SHOP_CATEGORIES.no_sections');
  getSections.mockResolvedValue({ pageName: '', sections: [about('Here we are')] });
  await press('app-empty-state ion-button');
  expect(page.textContent).toContain('Here we are');
});

it.each([
  ['a guest', undefined, false],
  ['somebody who may not see them', 'u1', true],
])('%s asks for prices where the shop keeps them to itself', async (_, uid, isAsked) => {
  const { find, press, asked } = await open({
    environment: { priceReqFeature: true },
    stored: uid ? { uid } : {},
  });
  const signIn = vi.spyOn(TestBed.inject(SharedService), 'openLoginModal').mockResolvedValue();
  expect(find('.cart')).toBeNull();
  await press('ion-footer ion-button');
  expect(signIn).toHaveBeenCalledTimes(isAsked ? 0 : 1);
  expect(asked.mock.calls.some(([topic]) => topic === 'price-req:sendPriceRequest')).toBe(isAsked);
});

const north = { id: 'north', name: 'North', pincode: 682001, vendorId: null };
const regions = [{ id: 'north', name: 'North' }] as WithId<Region>[];

it.each([
  ['without a region chooses one', null, { closeIcon: false, isRegionDeleted: false }],
  ['whose region is gone chooses another', { ...north, id: 'south' }, { isRegionDeleted: true }],
  ['whose region is still there buys in it', north, undefined],
])('a shopper %s', async (_, region, chooser) => {
  ask.mockResolvedValue(north);
  const { hear, find, asked } = await open({
    environment: { multiRegion: true },
    stored: { uid: 'u1', userRole: 'user', region },
  });
  expect(asked).toHaveBeenCalledWith('multi-region:getActiveStatus');
  await hear('multi-region:publishActiveStatus', { active: true });
  await hear('multi-region:publishAllActiveRegions', regions);
  await hear('multi-region:publishAllActiveRegions', regions);
  expect(ask.mock.calls).toEqual(
    chooser
      ? [['region-modal', expect.objectContaining({ componentProps: expect.objectContaining(chooser) })]]
      : [],
  );
  expect(find('.place').textContent).toContain('North, 682001');
  expect(getSections).toHaveBeenCalledTimes(chooser ? 2 : 1);
});

it.each([
  ['greets a guest who has chosen a language', { appLang: 'de' }, 2, 1],
  ['greets a guest of a shop with one language', {}, 1, 1],
  ['lets a guest choose a language first', {}, 2, 0],
])('%s', async (_, stored, languages, greetings) => {
  const popup = { active: true, banner: { url: '/mangoes.jpg' } };
  await openScreen(ShopCategoriesPage, {
    stored,
    providers: [
      { provide: LanguageService, useValue: { getAddedLanguages: async () => Array(languages).fill({}) } },
      { provide: ModalPages, useValue: { ask } },
      { provide: PromoPopupService, useValue: { getPopupData: async () => popup } },
    ],
  });
  expect(ask.mock.calls.filter(([screen]) => screen === 'promo-popup')).toHaveLength(greetings);
});
