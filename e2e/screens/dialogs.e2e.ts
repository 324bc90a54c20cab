/*
 * Opens four kinds of Ionic dialog as the demo shopper and uses `findInvisibleStates` to check
 * that chosen and focused controls can still be told apart in a contrast theme. Each row holds a
 * title, the dialog's element name and the steps that open it. The rows share one signed-in page,
 * and each gets its own `Visitor`.
 */
import { expect } from 'vitest';
import { test } from './test-screens.ts';
import { findInvisibleStates } from './visible-states.ts';
import { Visitor } from './visitor.ts';

test.for<[string, string, (visitor: Visitor) => Promise<void>]>([
  [
    'a question',
    'ion-alert',
    async visitor => {
      await visitor.open('user-addresses');
      await visitor.tap('SHARED.delete');
    },
  ],
  [
    'a list of options',
    'ion-popover',
    async visitor => {
      await visitor.change('features/multiRegion', { active: true });
      await visitor.open('tabs');
      await visitor.click('app-region-modal ion-select');
    },
  ],
  [
    'an action sheet',
    'ion-action-sheet',
    async visitor => {
      await visitor.open('user-feedback');
      await visitor.tap('USER_FEEDBACK.add_images');
    },
  ],
  [
    'a calendar',
    'ion-datetime',
    async visitor => {
      await visitor.open('pick-and-drop');
      await visitor.click(visitor.page.locator('app-pick-and-drop ion-item').first());
      await visitor.click(visitor.page.locator('app-date-field button').first());
    },
  ],
])('%s shows what is chosen and what has the focus', async ([, dialog, open], { backend, deviceOf }) => {
  const visitor = new Visitor(await deviceOf('shopper'), backend);
  await open(visitor);
  // Ionic adds the class `hydrated` once an element has loaded and rendered. Before that, the
  // dialog's controls may be missing from the check.
  await visitor.page.locator(`${dialog}.hydrated`).waitFor();
  expect(await findInvisibleStates(visitor.page)).toEqual([]);
  await visitor.finish();
});
