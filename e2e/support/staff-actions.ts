import type { Page } from 'playwright-core';
import type { BackendProcess } from '#testing/backend-process';
import { createTestJpeg } from '#testing/photo';
import { navigate, runUntil, signUp, tap } from './actions.ts';

export const rows = (page: Page) => page.locator('app-resource-row:visible');
export const row = (page: Page, name: string) =>
  rows(page).filter({ has: page.getByText(name, { exact: true }) });
export const openTab = (page: Page, name: string) =>
  page.locator('ion-segment-button:visible', { hasText: name }).click();
export const confirm = (page: Page, name: string | RegExp) =>
  page.locator('ion-alert').getByRole('button', { name }).click();

export const goBack = (page: Page) => navigate(page, () => page.locator('ion-back-button:visible').click());

/** Opens an entry of the settings page. `name` is the whole entry, in upper or lower case. */
export const openSettings = (page: Page, name: string) =>
  navigate(page, () =>
    page
      .locator('app-all-settings')
      .getByText(new RegExp(`^${name}$`, 'i'))
      .click(),
  );

/** Waits until the modal has slid in, because a click can miss a button that starts to move. */
export const openModal = (page: Page, button: string) =>
  runUntil(page, 'ionModalDidPresent', () => tap(page, button));

const openActionSheet = (page: Page, button: string) =>
  runUntil(page, 'ionActionSheetDidPresent', () => tap(page, button));

export async function chooseAction(page: Page, name: string, action: string): Promise<void> {
  await openActionSheet(page, `Options: ${name}`);
  await page.locator('ion-action-sheet').getByRole('button', { name: action }).click();
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
}

/** Chooses from the only list on the screen. */
export async function chooseOption(page: Page, name: string): Promise<void> {
  await page.locator('ion-select:visible').click();
  await page.getByRole('radio', { name }).click();
  await page.locator('ion-popover').waitFor({ state: 'detached' });
}

interface ImageFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/** Picks a photo from the gallery, after `otherFiles`. */
export async function pickPhoto(page: Page, button: string, otherFiles: ImageFile[] = []): Promise<void> {
  const buffer = Buffer.from((await createTestJpeg(200, 200)).split(',')[1]!, 'base64');
  await openActionSheet(page, button);
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, /^(Gallery|Galerie)$/)]);
  await chooser.setFiles([...otherFiles, { name: 'photo.jpg', mimeType: 'image/jpeg', buffer }]);
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
}

export async function fill(page: Page, fields: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(fields))
    await page
      .getByLabel(name)
      .and(page.locator(':is(input, textarea, [contenteditable]):visible'))
      .first()
      .fill(value);
}

/** Signs up a user and changes their record, as an owner does with the admin CLI. */
export async function register(
  page: Page,
  backend: BackendProcess,
  phoneNo: string,
  fields: object,
): Promise<string> {
  await signUp(page, backend, phoneNo, 'Lakshmi Iyer');
  const users = Object.entries(await backend.list<{ phoneNo: string }>('users'));
  const [uid, user] = users.find(([, each]) => each.phoneNo.endsWith(phoneNo))!;
  await backend.put(`users/${uid}`, { ...user, ...fields });
  await page.reload();
  return uid;
}
