import type { Type } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { defaultSchedule } from '#domain/service/service';
import { withDefaults } from '#domain/settings/read-settings';
import type { Topic } from '#app/bus/bus';
import type { Message } from '#app/components/admin/admin-actions';
import { openScreen } from '../testing/open-screen.ts';
import BannerSettingsPage from './admin-banners/banner-settings/banner-settings.page.ts';
import AddBrandPage from './admin-brands/add-brand/add-brand.page.ts';
import AdminPaymentSettingsPage from './admin-payment-settings/admin-payment-settings.page.ts';
import CreateServicePage from './admin-services/create-service/create-service.page.ts';
import CategoriesPage from './admin-shop/categories/categories.page.ts';
import { blankPincode } from './delivery-settings/delivery-form.ts';
import DeliverySettingsPage from './delivery-settings/delivery-settings.page.ts';
import AddLanguagesPage from './language-settings/add-languages/add-languages.page.ts';
import MembershipSettingsPage from './membership-settings/membership-settings.page.ts';
import ProductSubscriptionsPage from './product-subscriptions/product-subscriptions.page.ts';
import PromoPopupSettingsPage from './promo-popup-settings/promo-popup-settings.page.ts';
import PromoVideoSettingsPage from './promo-video-settings/promo-video-settings.page.ts';
import ReferralSettingsPage from './referral-settings/referral-settings.page.ts';
import WalletSettingsPage from './wallet-settings/wallet-settings.page.ts';

type Emit = Awaited<ReturnType<typeof openScreen>>['emit'];

const AMOUNT = 'input[inputmode=decimal], input[inputmode=numeric]';

/** Two administrators can have the same settings open. Saving one field must not undo what the other has changed. */
it.each<[string, Type<unknown>, load: (emit: Emit, page: HTMLElement) => Promise<void>, request: Message]>([
  [
    'payment',
    AdminPaymentSettingsPage,
    async emit => {
      await emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
      await emit('admin-settings:publishRazorPayData', { active: true, id: 'rzp_1', keySecret: 'hush' });
      await emit('admin-settings:publishPaytmData', undefined); // never saved
    },
    ['admin-settings:savePaymentSettingsData', { minOrderAmount: '75' }],
  ],
  [
    'wallet',
    WalletSettingsPage,
    emit =>
      emit('wallet:publishWalletSettings', {
        active: true,
        maxUserWalletAmnt: 9000,
        minOrderAmnt: 200,
        maxWalletAmntPerOrder: 250,
        newUserWalletAmnt: 0,
      }),
    ['wallet:saveWalletSettings', { maxUserWalletAmnt: 75 }],
  ],
  [
    'referral',
    ReferralSettingsPage,
    emit =>
      emit('referral:publishReferralSettings', {
        active: true,
        referrerCashback: 50,
        friendCashback: 25,
        cashbackCount: 1,
      }),
    ['referral:saveSettings', { referrerCashback: 75 }],
  ],
  [
    'membership',
    MembershipSettingsPage,
    emit => emit('membership:membershipSettings', withDefaults('features/membership')), // never saved
    ['membership:saveMembershipSettings', { discount: 75 }],
  ],
  [
    'subscription',
    ProductSubscriptionsPage,
    async (emit, page) => {
      const openSettingsTab = new CustomEvent('ionChange', { detail: { value: 1 } });
      page.querySelector('ion-segment')!.dispatchEvent(openSettingsTab);
      await emit('product-subscriptions:publishSettings', {
        isActive: true,
        isCashAllowed: true,
        dailyDeliveries: { min: 5, max: 90 },
        weeklyDeliveries: { min: 2, max: 12 },
        monthlyDeliveries: { min: 1, max: 6 },
      });
    },
    ['product-subscriptions:saveSettings', { dailyDeliveries: { min: 75, max: 90 } }],
  ],
])('saves only the edited %s settings', async (_, page, load, request) => {
  const screen = await openScreen(page);
  await load(screen.emit, screen.page);
  await screen.type(AMOUNT, '75');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith(...request);
});

it('saves only the UPI ID if nothing else of the UPI settings was edited', async () => {
  const { emit, published, type, press } = await openScreen(AdminPaymentSettingsPage);
  const upiManual = { active: true, upiId: 'shop@old-bank', qrCode: '/qr.png' };
  await emit('admin-settings:publishPaymentInfoData', { ...withDefaults('payment/info'), upiManual });
  await emit('admin-settings:publishRazorPayData', { active: true, id: 'rzp_1', keySecret: 'hush' });
  await emit('admin-settings:publishPaytmData', { active: false, merchantId: '', key: '' });
  await type('textarea', 'shop@bank');
  await press('.save');
  const changes = { upiManual: { upiId: 'shop@bank' } };
  expect(published).toHaveBeenLastCalledWith('admin-settings:savePaymentSettingsData', changes);
});

it('saves only the pincode that was edited', async () => {
  const [first, second] = ['682001', '682002'].map(pincode => ({ ...blankPincode, pincode, cost: '40' }));
  const screen = await openScreen(DeliverySettingsPage);
  await screen.emit('delivery-settings:publishDeliverySettingsData', {
    ...withDefaults('features/delivery'),
    lastDeliveryTime: '02:00 PM',
    deliveryPincodes: [first!, second!],
  });
  await screen.type('app-repeater-row app-number-field input', '75');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith('delivery-settings:saveDeliverySettings', {
    deliveryPincodes: fieldOp.editRows(
      ['pincode'],
      [[expect.objectContaining(first!), expect.objectContaining({ ...first, cost: '75' })]],
    ),
  });
});

const group = { id: 'a', name: 'A', regionId: ['north'] };

it.each<[string, Type<unknown>, state: object]>([
  ['category', CategoriesPage, { categoryData: group }],
  ['brand', AddBrandPage, { brandData: group }],
  ['service', CreateServicePage, { serviceData: { ...group, description: 'A' } }],
])('saves only the region that was added to a %s', async (_, page, state) => {
  const screen = await openScreen(page, { state, environment: { multiRegion: true } });
  const regions = ['north', 'south'].map(id => ({ id, name: id, active: true, pincodes: [] }));
  await screen.emit('multi-region:publishAllActiveRegions', regions as never);
  await screen.press('app-multi-select label:last-child input');
  await screen.press('.save');
  const [, record] = screen.published.mock.lastCall!;
  expect(record).toMatchObject({ regionId: fieldOp.editRows([], [[null, 'south']]) });
});

it.each<[string, Type<unknown>, request: Topic]>([
  ['category', CategoriesPage, 'product:addCategory'],
  ['brand', AddBrandPage, 'brands:saveBrand'],
])('adds no %s while nobody could choose its regions', async (_, page, request) => {
  const screen = await openScreen(page);
  await screen.type('app-text-field input', 'Tea');
  screen.answer('multi-region:getAllActiveRegions', () => Promise.reject(new ApiError('unavailable')));
  const isSent = async () => {
    await screen.press('.save');
    return screen.published.mock.calls.some(([topic]) => topic === request);
  };
  expect(await isSent()).toBe(false);
  await screen.press('app-region-field ion-button');
  await screen.emit('multi-region:publishAllActiveRegions', []);
  expect(await isSent()).toBe(true);
});

it.each<[string, Type<unknown>, request: Topic]>([
  ['category', CategoriesPage, 'product:addCategory'],
  ['brand', AddBrandPage, 'brands:saveBrand'],
])('does not add a %s whose regions arrive only after "Save"', async (_, page, request) => {
  const screen = await openScreen(page);
  await screen.type('app-text-field input', 'Tea');
  await screen.press('.save');
  await screen.emit('multi-region:publishAllActiveRegions', [{ id: 'north', name: 'North' }] as never);
  screen.answer('multi-region:getAllActiveRegions', () => {});
  await screen.settled();
  expect(screen.published.mock.calls.some(([topic]) => topic === request)).toBe(false);
  expect(screen.page.textContent).toContain('SHARED.select_region');
});

it.each<[string, schedule: object | undefined, changes: object]>([
  [
    'only the edited days',
    { active: true, mandatory: false, maxDays: 7, days: ['Monday'], timeSchedules: [] },
    {
      'schedule.days': fieldOp.editRows([], [[null, 'Sunday']]),
      'schedule.timeSchedules': fieldOp.editRows(['start', 'end'], []),
    },
  ],
  [
    'a first schedule as a whole',
    undefined,
    { schedule: { ...defaultSchedule, active: true, days: ['Sunday'] } },
  ],
])('saves %s of a service', async (_, schedule, changes) => {
  const serviceData = {
    id: 'a',
    name: 'A',
    description: 'A',
    imageMandatory: true,
    banner: {},
    regionId: [],
    schedule,
  };
  const screen = await openScreen(CreateServicePage, { state: { serviceData } });
  if (!schedule) await screen.press('app-section:last-of-type ion-toggle');
  await screen.press('app-multi-select label input');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith('services-feature:saveService', changes, undefined, 'a');
});

it.each<[string, Type<unknown>, stored: Message, request: Message]>([
  [
    'pop-up',
    PromoPopupSettingsPage,
    ['promo-popup:publishPopupData', { active: true, banner: { url: '/a.jpg' }, link: { type: 'None' } }],
    ['promo-popup:savePopup', { active: false }],
  ],
  [
    'video',
    PromoVideoSettingsPage,
    ['promo-popup:publishPromoVideoData', { active: true, videoId: 'v', thumbnail: { url: '/a.jpg' } }],
    ['promo-popup:savePromoVideo', { active: false }],
  ],
  [
    'banner',
    BannerSettingsPage,
    ['banners:publishBanners', [{ id: 'image1', active: true, org: '/a.jpg', link: { type: 'None' } }]],
    ['banners:saveBanner', { active: false }, 1],
  ],
])('saves only that the %s was switched off', async (_, page, [topic, ...stored], request) => {
  const screen = await openScreen(page);
  await screen.emit(topic, ...(stored as never));
  await screen.press('ion-toggle');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith(...request);
});

it.each<[string, Type<unknown>, stored: Message, request: Message]>([
  [
    'pop-up',
    PromoPopupSettingsPage,
    ['promo-popup:publishPopupData', undefined],
    ['promo-popup:savePopup', {}],
  ],
  [
    'video',
    PromoVideoSettingsPage,
    ['promo-popup:publishPromoVideoData', undefined],
    ['promo-popup:savePromoVideo', {}],
  ],
])('saves no defaults of a %s that was never saved', async (_, page, [topic, ...stored], request) => {
  const screen = await openScreen(page);
  await screen.emit(topic, ...(stored as never));
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith(...request);
});

it('saves only the languages that were ticked or unticked', async () => {
  const [english, hindi, german] = ['en', 'hi', 'de'].map(
    code => ({ id: code, code, isAdded: code === 'hi' }) as WithId<Language>,
  );
  const screen = await openScreen(AddLanguagesPage);
  await screen.emit('language:publishAvaialbleLanguages', [english!, hindi!, german!]);
  await screen.press('label:nth-child(1) input');
  await screen.press('label:nth-child(2) input');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith('language:addLanguages', [
    expect.objectContaining({ id: 'en', isAdded: true }),
    expect.objectContaining({ id: 'hi', isAdded: false }),
  ]);
});
