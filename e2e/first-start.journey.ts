import { expect } from 'vitest';
import { journey } from './journey.ts';

journey('a guest opens the shop', async ({ phone }) => {
  await phone.locator('ion-router-outlet').first().waitFor();
  expect(await phone.title()).toBe('Velmora');
});
