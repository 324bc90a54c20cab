import { readdirSync } from 'node:fs';
import { expect, it } from 'vitest';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { seedNewShop } from './seed-new-shop.ts';

const store = await openTestStore();

it('adds the states and a language for each translation once, and keeps existing values', async () => {
  await seedNewShop(store);
  expect(await store.read('settings/states')).toMatchObject({
    codes: expect.arrayContaining([{ state: 'Kerala', code: '32' }]),
  });
  for (const file of readdirSync('src/assets/i18n')) {
    const code = file.replace('.json', '');
    const isEnglish = code === 'en';
    expect(await store.read(`languages/${code}`)).toMatchObject({ isAdded: isEnglish, isDefault: isEnglish });
  }

  await store.transaction(tx => tx.delete('languages/so'));
  await seedNewShop(store);
  expect(await store.read('languages/so')).toBeUndefined();
});
