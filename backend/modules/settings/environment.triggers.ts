import { isDeepStrictEqual } from 'node:util';
import { ApiError } from '#domain/cloud/api-error';
import type { EnvironmentConfig } from '#domain/config/environment';
import { readSettings } from '#domain/settings/read-settings';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';
import { findOfferedLanguage } from '#backend/services/translate';
import { environmentFields } from './environment.shape.ts';
import { isTranslated } from './language-catalog.ts';
import { countryDefaults } from './seed-new-shop.ts';

type Check<T> = readonly [isValid: (value: T) => boolean, expected: string];

/** With a wrong value, the shop could not show prices, generate invoices, send codes or show any text. */
const checks: { readonly [Name in keyof EnvironmentConfig]?: Check<NonNullable<EnvironmentConfig[Name]>> } = {
  currencyCode: [environmentFields.currencyCode, 'a currency code such as EUR'],
  timeZone: [environmentFields.timeZone, 'a time zone such as Europe/Berlin'],
  defaultCountryCode: [environmentFields.defaultCountryCode, 'a calling code such as +49'],
  DEFAULT_APP_LANG: [isTranslated, 'the code of a language that the app is translated into, such as de'],
};

/** Checks what the owner enters about the country. A wrong value that an import has stored does not block other changes. */
export const validateCountry = onWrite('settings/environment', async ({ before, after }) => {
  for (const [name, [isValid, expected]] of Object.entries(checks) as [
    keyof typeof checks,
    Check<unknown>,
  ][]) {
    const value = after?.[name];
    if (value && value !== before?.[name] && !isValid(value))
      throw new ApiError('invalid', `${name} must be ${expected}.`);
  }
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

/** Runs the check as a job, because one save can replace the languages one after the other. */
export const detectOfferedLanguages = onWrite('languages/{id}', async ({ before, after }, tx) => {
  if (!before?.isAdded !== !after?.isAdded) await tx.enqueue('replaceStartLanguage', null);
});

/** Chooses another language for the app's start when the shop does not offer the one of `DEFAULT_APP_LANG`. */
export const replaceStartLanguage = defineJob('replaceStartLanguage', async () => async tx => {
  const current = countryDefaults(await readSettings(tx, 'settings/environment')).language;
  const language = await findOfferedLanguage(tx, current);
  if (language && language !== current)
    await tx.merge('settings/environment', { DEFAULT_APP_LANG: language });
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
