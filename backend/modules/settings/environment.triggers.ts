import { isDeepStrictEqual } from 'node:util';
import { ApiError } from '#domain/cloud/api-error';
import { readSettings } from '#domain/settings/read-settings';
import { onWrite } from '#backend/engine/store/trigger';
import { countryDefaults } from './seed-new-shop.ts';

const currencies = new Set(Intl.supportedValuesOf('currency'));

/** Prices cannot be shown in a currency that does not exist, such as "Rs". */
export const validateCurrency = onWrite('settings/environment', async ({ before, after }) => {
  const currency = after?.currencyCode;
  if (currency && currency !== before?.currencyCode && !currencies.has(currency))
    throw new ApiError('invalid', `${currency} is not a currency. Enter a code such as EUR.`);
});

/** Replaces the states and the language that a new shop started with when its owner enters another country. */
export const followCountry = onWrite('settings/environment', async ({ before, after }, tx) => {
  const [previous, current] = [countryDefaults(before), countryDefaults(after)];
  if (previous.states !== current.states) {
    const { codes } = await readSettings(tx, 'settings/states');
    if (isDeepStrictEqual(codes, previous.states)) await tx.set('settings/states', { codes: current.states });
  }
  if (previous.language === current.language || !(await tx.read(`languages/${current.language}`))) return;
  const offered = await tx.list('languages', { where: [['isAdded', '==', true]] });
  if (offered.length !== 1 || offered[0]!.code !== previous.language) return;
  await tx.merge(`languages/${previous.language}`, { isAdded: false, isDefault: false });
  await tx.merge(`languages/${current.language}`, { isAdded: true, isDefault: true });
});

/** Features that staff switch on without seeing whether their flag is set. */
const flags = {
  'features/multiRegion': 'multiRegion',
  'features/multiVendor': 'multiVendor',
  'settings/referral': 'referralFeature',
} as const;

/** Sets a feature's flag when staff switch it on, which would otherwise have no effect. */
export const setFeatureFlags = (Object.keys(flags) as (keyof typeof flags)[]).map(path =>
  onWrite(path, async ({ before, after }, tx) => {
    if (!after?.active || before?.active) return;
    // eslint-disable-next-line no-restricted-syntax -- a flag that was turned off on purpose stays off
    const environment = await tx.read('settings/environment');
    if (environment?.[flags[path]] === undefined)
      await tx.merge('settings/environment', { [flags[path]]: true });
  }),
);
