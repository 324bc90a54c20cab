import { menuEntries, type MenuContext } from './menu-entries.ts';

const storeInfo = { storePhone: '+910000000001', externalContact: { name: 'Forum', link: 'forum.example' } };
const everything: Partial<MenuContext> = {
  storeInfo: storeInfo as MenuContext['storeInfo'],
  storeLink: 'https://apps.example/velmora',
  brands: [{ id: 'mills', name: 'Palakkad Mills' } as never],
  hasFaq: true,
  isPriceReqFeature: true,
  isMembership: true,
  appointmentFeature: true,
  isServiceActive: true,
  isWalletActive: true,
  subscriptionFeature: true,
  isSubscriptionActive: true,
  pickDropActive: true,
  isReferralActive: true,
  referralFeature: true,
};

const labels = (menu: Partial<MenuContext>) =>
  menuEntries({ role: 'user', isSignedIn: true, permissions: [], ...menu })
    .map(({ label }) => label.split('.').at(-1))
    .join(' ');

it.each<[string, Partial<MenuContext>, string]>([
  [
    'a guest, with no optional features',
    { isSignedIn: false },
    'home chat categories offers language_settings about_us contact terms_and_privacy',
  ],
  [
    'a customer, with all features enabled',
    everything,
    'home chat categories brands offers services my_orders my_cart my_wishlist my_wallet my_subscriptions ' +
      'my_addresses my_membership pick_and_drop my_bookings profile language_settings connect_us_on call ' +
      'about_us contact faq share_and_earn feedback terms_and_privacy',
  ],
  ['a manager without permissions', { role: 'manager', storeLink: 'x' }, 'appointments shop share'],
  [
    'a manager with permissions, one of them for a disabled feature',
    { role: 'manager', permissions: ['admin-orders', 'price-requests'] },
    'orders appointments shop',
  ],
  ['a delivery agent', { role: 'deliveryAgent' }, 'orders shop profile call'],
  ['a vendor', { role: 'vendor' }, 'orders products chat settings shop profile call'],
  ['an unknown role', { role: 'king' as never }, ''],
])('lists the entries for %s', (_, menu, entries) => expect(labels(menu)).toBe(entries));

it('offers plain sharing when the user cannot earn a referral reward', () => {
  const shared = (menu: Partial<MenuContext>) => labels({ ...everything, ...menu }).match(/share\w*/g);
  expect(shared({ isReferralActive: false })).toEqual(['share']);
  expect(shared({ isSignedIn: false })).toEqual(['share']);
  expect(shared({ referralFeature: false })).toBeNull();
});

it('keeps the staff entry of subscriptions while they are switched off', () => {
  const switchedOff = { ...everything, isSubscriptionActive: false };
  expect(labels(switchedOff)).not.toContain('subscriptions');
  expect(labels({ ...switchedOff, role: 'admin' })).toContain('subscriptions');
});

it.each([{ isSignedIn: false }, {}, { role: 'admin' as const }])('offers to share the app for %j', user => {
  const menu = { role: 'user' as const, isSignedIn: true, permissions: [], storeLink: 'x', ...user };
  const entry = menuEntries(menu).find(({ label }) => label === 'SIDEMENU.share');
  expect(entry).toMatchObject({ opensShareSheet: true });
});
