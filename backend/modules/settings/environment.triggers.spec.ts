import { expect, it, onTestFinished } from 'vitest';
import type { EnvironmentConfig } from '#domain/config/environment';
import type { Language } from '#domain/language/language';
import { JobQueue } from '#backend/engine/store/job-queue';
import type { DocumentStore } from '#backend/engine/store/store';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import {
  detectOfferedLanguages,
  followCountry,
  replaceStartLanguage,
  setFeatureFlags,
  validateCountry,
} from './environment.triggers.ts';
import { seedNewShop } from './seed-new-shop.ts';

async function openNewShop() {
  const store = await openTestStore([
    validateCountry,
    followCountry,
    detectOfferedLanguages,
    ...setFeatureFlags,
  ]);
  await seedNewShop(store);
  return store;
}
const untouched = await openNewShop();
const edited = await openNewShop();

const enterCountry = (store: DocumentStore) =>
  store.transaction(tx => tx.merge('settings/environment', { currencyCode: 'EUR', DEFAULT_APP_LANG: 'de' }));
const offeredLanguages = async (store: DocumentStore) =>
  (await store.list('languages', { where: [['isAdded', '==', true]] })).map(({ code }) => code).sort();

it("replaces a new shop's states and language when its owner enters another country", async () => {
  await enterCountry(untouched);
  expect(await untouched.read('settings/states')).toMatchObject({ codes: [] });
  expect(await offeredLanguages(untouched)).toEqual(['de']);
  expect(await untouched.read('languages/de')).toMatchObject({ isDefault: true });
});

it('starts the app in another language when the shop no longer offers the first one', async () => {
  const jobs = new JobQueue(untouched, [replaceStartLanguage], {});
  await jobs.start();
  onTestFinished(() => jobs.stop());
  const save = (changes: Readonly<Record<string, Partial<Language>>>) =>
    untouched.transaction(async tx => {
      for (const [code, fields] of Object.entries(changes)) await tx.update(`languages/${code}`, fields);
    });
  const expectStart = (language: string) =>
    expect.poll(() => untouched.read('settings/environment')).toMatchObject({ DEFAULT_APP_LANG: language });

  // The app saves them in this order, so that the shop offers none for a moment.
  await save({ de: { isAdded: false }, es: { isAdded: true }, fr: { isAdded: true, isDefault: true } });
  await expectStart('fr');
  await save({ es: { isAdded: false }, fr: { isAdded: false } });
  await save({ it: { isAdded: true } });
  await expectStart('it');
});

it('keeps the states and languages that the owner has edited', async () => {
  const codes = [{ state: 'Bayern', code: 'BY' }];
  await edited.transaction(async tx => {
    await tx.set('settings/states', { codes });
    await tx.merge('languages/fr', { isAdded: true });
  });
  await enterCountry(edited);
  expect(await edited.read('settings/states')).toMatchObject({ codes });
  expect(await offeredLanguages(edited)).toEqual(['en', 'fr']);
});

it('sets the flag of a feature that staff switch on, unless it was turned off on purpose', async () => {
  await edited.transaction(tx => tx.merge('settings/environment', { multiVendor: false }));
  for (const feature of ['features/multiVendor', 'features/multiRegion'] as const)
    await edited.transaction(tx => tx.merge(feature, { active: true }));
  expect(await edited.read('settings/environment')).toMatchObject({ multiVendor: false, multiRegion: true });
});

it('rejects a currency that does not exist, but not other changes if an import has stored one', async () => {
  let isEarlierVersion = true;
  const match = (path: string) => (isEarlierVersion ? undefined : validateCountry.match(path));
  const store = await openTestStore([{ ...validateCountry, match }]);
  const enter = (environment: Partial<EnvironmentConfig>) =>
    store.transaction(tx => tx.merge('settings/environment', environment));
  await enter({ currencyCode: 'Rs' });
  isEarlierVersion = false;
  await enter({ multiVendor: true });
  await expect(enter({ currencyCode: 'Rp' })).rejects.toMatchObject({ code: 'invalid' });
  await enter({ currencyCode: 'CHF' });
});

it.each<[Partial<EnvironmentConfig>, Partial<EnvironmentConfig>]>([
  [{ timeZone: 'Asia/Kuweit' }, { timeZone: 'Asia/Kuwait' }],
  [{ defaultCountryCode: '965' }, { defaultCountryCode: '+965' }],
  [{ DEFAULT_APP_LANG: 'arabic' }, { DEFAULT_APP_LANG: 'ar' }],
])('rejects %j, and accepts %j', async (wrong, right) => {
  const enter = (environment: Partial<EnvironmentConfig>) =>
    edited.transaction(tx => tx.merge('settings/environment', environment));
  await expect(enter(wrong)).rejects.toMatchObject({ code: 'invalid' });
  await enter(right);
});
