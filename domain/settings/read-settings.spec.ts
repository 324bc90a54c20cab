import { expect, it } from 'vitest';
import { readSettings, type SettingsPath } from './read-settings.ts';

it.each<[string, SettingsPath, stored: object | undefined, effective: object]>([
  [
    'takes cash and taxes orders in a new shop',
    'payment/info',
    undefined,
    { isCod: true, isGstApplicable: true },
  ],
  ['keeps what was saved', 'payment/info', { isCod: false }, { isCod: false, isGstApplicable: true }],
  [
    'completes an object of which only a part was saved',
    'payment/info',
    { upiManual: { upiId: 'shop@upi' } },
    { upiManual: { active: false, upiId: 'shop@upi', qrCode: '' } },
  ],
  ['has a wallet in a new shop', 'settings/wallet', undefined, { active: true, maxUserWalletAmnt: 10_000 }],
  ['counts null as never saved', 'settings/referral', { cashbackCount: null }, { cashbackCount: 1 }],
  [
    'counts null in an object as never saved',
    'settings/subscription',
    { dailyDeliveries: { min: null, max: 7 } },
    { dailyDeliveries: { min: 0, max: 7 } },
  ],
  [
    'reads a cleared number, switch or list as never saved',
    'payment/info',
    { codPercentage: '', isCod: '', upiManual: '' },
    { codPercentage: 100, isCod: true, upiManual: { active: false, upiId: '', qrCode: '' } },
  ],
  [
    'reads an amount that was saved as a text, and a text that was saved as a number',
    'features/delivery',
    { maxDaysOfDelivery: '7', minHrs: '5', defaultDeliveryAmt: 40 },
    { maxDaysOfDelivery: 7, minHrs: 5, defaultDeliveryAmt: '40' },
  ],
  ['delivers everywhere in a new shop', 'features/delivery', undefined, { isAllowAllPincodes: true }],
  [
    'counts a list of pincodes as a restriction',
    'features/delivery',
    { deliveryPincodes: [{ pincode: '80331' }] },
    { isAllowAllPincodes: false },
  ],
  [
    'restricts deliveries by a switch that was saved as a text',
    'features/delivery',
    { isAllowAllPincodes: 'false' },
    { isAllowAllPincodes: false },
  ],
  [
    'hides banners by a switch that was saved as a text',
    'features/banners',
    { isActive: 'false' },
    { isActive: false },
  ],
  [
    'hides the coupons by a switch that was saved as a text',
    'features/coupons',
    { showAllCoupons: 'false' },
    { showAllCoupons: false },
  ],
  ['shows banners until their switch is saved', 'features/banners', undefined, { isActive: true }],
  ['shows no banners once other fields are saved', 'features/banners', { other: 1 }, { isActive: false }],
  [
    'merges the environment with the built-in one',
    'settings/environment',
    { currencyCode: 'EUR' },
    { currencyCode: 'EUR', qtyLeft: 5 },
  ],
  [
    "keeps a live Paytm account live when only the website's name is set",
    'settings/environment',
    { paytm: { WEBSITE: 'SHOP' }, phoneLength: [10, 11] },
    { paytm: { WEBSITE: 'SHOP', ENVIRONMENT: 'production' }, phoneLength: [10, 11] },
  ],
])('%s', async (_, path, stored, effective) => {
  const read = async () => stored && { ...stored, id: path.split('/')[1]! };
  const settings = await readSettings({ read: read as never }, path);
  expect(settings).toMatchObject(effective);
  expect(settings).not.toHaveProperty('id');
});
