import type { Type } from '@angular/core';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { withDefaults } from '#domain/settings/read-settings';
import type { Message } from '#app/components/admin/admin-actions';
import { openScreen } from '../testing/open-screen.ts';
import AdminPaymentSettingsPage from './admin-payment-settings/admin-payment-settings.page.ts';
import { blankPincode } from './delivery-settings/delivery-form.ts';
import DeliverySettingsPage from './delivery-settings/delivery-settings.page.ts';
import AddLanguagesPage from './language-settings/add-languages/add-languages.page.ts';
import MembershipSettingsPage from './membership-settings/membership-settings.page.ts';
import ProductSubscriptionsPage from './product-subscriptions/product-subscriptions.page.ts';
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
      await emit('admin-settings:publishPaytmData', { active: false, merchantId: '', key: '' });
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
    emit =>
      emit('membership:membershipSettings', {
        active: true,
        name: 'Club',
        discount: 5,
        maxDiscount: 100,
        isDeliveryFree: false,
        deliveryFreeAmount: 0,
        plans: [{ months: 1, price: 99, discountedPrice: 79 }],
      }),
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
