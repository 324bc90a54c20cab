import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import type { ReferralSettings } from '#domain/wallet/referral-settings';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import { bannerImage } from './images/urls.ts';
import { sortTimestamp, type Records } from './records.ts';

const wallet: WalletSettings = {
  active: true,
  maxUserWalletAmnt: 10_000,
  minOrderAmnt: 200,
  maxWalletAmntPerOrder: 250,
  newUserWalletAmnt: 50,
};

const referral: ReferralSettings = {
  active: true,
  referrerCashback: 75,
  friendCashback: 50,
  cashbackCount: 10,
  referrerCashbackType: 'flat',
};

export const membership: MembershipSettings = {
  active: true,
  name: 'Velmora Family',
  discount: 5,
  maxDiscount: 100,
  isDeliveryFree: true,
  deliveryFreeAmount: 200,
  plans: [
    { months: 1, price: 99, discountedPrice: 79 },
    { months: 6, price: 594, discountedPrice: 399 },
    { months: 12, price: 1188, discountedPrice: 699 },
  ],
  description:
    '<ul><li>5% off every order</li><li>Free delivery from ₹200</li><li>The first mangoes of the year</li></ul>',
};

export const subscriptionSettings: SubscriptionSettings = {
  isActive: true,
  isCashAllowed: true,
  dailyDeliveries: { min: 5, max: 30 },
  weeklyDeliveries: { min: 2, max: 12 },
  monthlyDeliveries: { min: 1, max: 6 },
};

const about = {
  pageTitle: 'About us',
  pageContent:
    '<p>In 1987 Meera’s grandfather carried a sack of rice into an empty shop in Market Road. The shop has been full ever since.</p><p>Today eleven people work here. They know which mangoes are ripe, who takes sugar, and which dog bites.</p>',
  bannerImageURL: bannerImage('4d8fd1', '🌴', '🛵', '🏪'),
};

/** Settings of the optional features: wallet, referrals, subscriptions, membership, pick-up and drop, About page. */
export const featureRecords = (now: Date): Records => ({
  'settings/wallet': wallet,
  ...Object.fromEntries(
    [
      { orderAmount: 500, cashback: 20, perUser: 10 },
      { orderAmount: 1500, cashback: 75, perUser: 5 },
    ].map((rule, index) => [
      `settings/wallet/cashbacks/from-${rule.orderAmount}`,
      { ...rule, createdAt: sortTimestamp(now, index) },
    ]),
  ),
  'settings/referral': referral,
  'settings/subscription': subscriptionSettings,
  'features/membership': membership,
  'features/pickDrop': {
    active: true,
    deliveryByWeight: { baseCost: 50, baseWeight: 5, cost: 10 },
    costPerKm: 8,
    gst: 18,
  },
  'pages/about': about,
});
