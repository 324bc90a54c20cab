import sharp from 'sharp';
import { expect } from 'vitest';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import { demoUsers } from '#backend/demo/users';
import { createTestJpeg } from '#testing/photo';
import { goTo, openSignIn, payWith, signIn, submitPhoneNumber, tap } from '../support/actions.ts';
import type { AndroidPhone } from './android-phone.ts';
import { test } from './fixtures.ts';

const shopper = demoUsers.shopper.phoneNo.slice(3);
const reseller = demoUsers.shopperWithLongName.phoneNo.slice(3);
const vendor = demoUsers.vendor.phoneNo.slice(3);
const agent = demoUsers.deliveryAgent.phoneNo.slice(3);
const productLink = 'https://shop.example/product-details/croissant/';

const path = ({ page }: AndroidPhone) => new URL(page.url()).pathname.split(';')[0];

test('the first screen replaces the splash screen, and the status bar is readable on it', async ({
  phone,
}) => {
  const page = await phone.start();
  await expect.poll(() => phone.isSplashVisible).toBe(false);

  const statusBar = await page.screenshot({ clip: { x: 0, y: 0, width: 100, height: 10 } });
  const { channels } = await sharp(statusBar).stats();
  expect(phone.statusBarText).toBe(channels[0]!.mean > 128 ? 'dark' : 'light');
});

test('a user signs in to an app without a Firebase account', async ({ phone, backend }) => {
  phone.project.hasFirebase = false;
  await signIn(await phone.start(), backend, shopper);
  await expect.poll(() => phone.preferences.get('uid')).toBe(JSON.stringify(demoUsers.shopper.uid));
  await phone.page.getByRole('button', { name: 'menu' }).first().waitFor();
});

test('a new user gets through the native sign-in with Google and Facebook', async ({ phone, backend }) => {
  await backend.change('settings/environment', {
    webClientId: 'web.apps.googleusercontent.com',
    facebook: { appId: '1', clientToken: 'token' },
  });
  const form = await openSignIn(await phone.start());
  await submitPhoneNumber(form, '9800000001');
  for (const provider of ['Google', 'Facebook']) {
    await form.getByRole('button', { name: provider }).click();
    await expect.poll(() => phone.signedInWith).toBe(provider.toLowerCase());
    await form.getByRole('button', { name: provider }).waitFor(); // the server has refused the test's token
  }
});

test('a payment opens in a browser tab, which closes when it is paid', async ({ phone, backend }) => {
  const page = await phone.start();
  await signIn(page, backend, shopper);
  await goTo(page, 'My Wallet');
  await tap(page, '₹500.00');
  await tap(page, 'UPI');
  await expect.poll(() => phone.tab?.url()).toContain(backend.url);
  await phone.tab!.getByRole('button', { name: 'Pay', exact: true }).click();
  await page.getByText('₹500.00 has been added to your wallet.').waitFor();
  expect(phone.tab).toBeUndefined();
});

test('the payee is saved to the documents of an older phone, also after a refusal', async ({
  phone,
  backend,
}) => {
  phone.androidVersion = 9;
  phone.permissions.storage = 'denied';
  const page = await phone.start();
  await signIn(page, backend, reseller);
  await page.getByRole('tab', { name: 'Orders' }).click();
  const unpaid = page.locator('app-order-card', { hasText: 'Payment failed' });
  await unpaid.getByRole('button', { name: 'View order' }).click();
  await tap(page, 'Retry payment');
  await payWith(page, 'Manual payment');
  await tap(page, 'Take a screenshot');
  await page.getByText("The screenshot couldn't be saved.").waitFor();
  await tap(page, 'OK');

  phone.permissions.storage = 'prompt';
  await tap(page, 'Take a screenshot');
  await page.getByText('The screenshot has been saved to your phone.').waitFor();
  expect([...phone.files.keys()]).toEqual(['/DOCUMENTS/UPI-INFO.jpg']);
});

// It pays the reseller's only unpaid order.
test("the bank's page of a card payment opens in the phone's browser", async ({ phone, backend }) => {
  const page = await phone.start();
  await signIn(page, backend, reseller);
  await page.getByRole('tab', { name: 'Orders' }).click();
  const unpaid = page.locator('app-order-card', { hasText: 'Payment failed' });
  const payByCard = async () => {
    await unpaid.getByRole('button', { name: 'View order' }).click();
    await tap(page, 'Retry payment');
    await payWith(page, 'Stripe');
    await page.frameLocator('app-stripe iframe').getByRole('button', { name: 'Bank asks first' }).click();
    await expect.poll(() => phone.tab?.url()).toContain(backend.url);
    await phone.tab!.getByRole('button', { name: 'Pay', exact: true }).waitFor();
  };
  await payByCard();
  await phone.closeTab();
  await phone.emit('Browser', 'browserFinished', {});
  await page.getByText('Your payment failed.').waitFor();
  await tap(page, 'OK');
  await payByCard();
  await phone.tab!.getByRole('button', { name: 'Pay', exact: true }).click();
  await page.getByText('Payment is successful!').waitFor();
  expect(phone.tab).toBeUndefined();
});

test('a photo from the camera is uploaded, after a canceled and a refused one', async ({
  phone,
  backend,
}) => {
  const page = await phone.start();
  await signIn(page, backend, shopper);
  await goTo(page, 'Profile');
  const takePhoto = async () => {
    await tap(page, 'Choose an option');
    await tap(page, 'Camera');
  };
  await takePhoto();

  phone.isCameraAllowed = false;
  await takePhoto();
  await page.getByText('Please allow this app to use the camera').waitFor();
  await tap(page, 'OK');
  expect(phone.errors.filter(text => text.includes('addCameraImage'))).toEqual([]);

  phone.isCameraAllowed = true;
  phone.picture = Buffer.from((await createTestJpeg(800, 600)).split(',')[1]!, 'base64');
  await takePhoto();
  const width = `document.querySelector('app-profile img[src^="${backend.url}/files/profile/"]')?.naturalWidth`;
  await expect.poll(() => page.evaluate(width)).toBe(800);
});

test('a product is shared with its picture, and its link opens it', async ({ phone }) => {
  const page = await phone.start();
  await phone.emit('App', 'appUrlOpen', { url: productLink });
  await page.locator('app-product-details').getByRole('heading', { name: 'Croissant' }).first().waitFor();
  await tap(page, 'Share');
  await expect
    .poll(() => phone.shared)
    .toEqual([expect.objectContaining({ files: [expect.stringMatching(/^file:.*webp$/)] })]);
});

test('the back button leaves the second of two shared products, and then the app', async ({ phone }) => {
  const page = await phone.start();
  for (const [id, name] of Object.entries({ croissant: 'Croissant', 'mango-pickle': 'Mango pickle' })) {
    await phone.emit('App', 'appUrlOpen', { url: `https://shop.example/product-details/${id}/` });
    await page.locator('app-product-details').getByRole('heading', { name }).first().waitFor();
  }
  await phone.pressBack();
  await expect.poll(() => path(phone)).toBe('/tabs/tabs/shop-categories');
  await expect.poll(() => phone.pressBack().then(() => phone.isClosed)).toBe(true);
});

test('the back button does not skip the terms that staff have to accept', async ({ phone, backend }) => {
  const page = await phone.start();
  await signIn(page, backend, vendor);
  await backend.change(`users/${demoUsers.vendor.uid}`, { readTerms: false });
  await phone.reload();
  await page.locator('app-terms-conditions').waitFor();
  await phone.pressBack();
  await tap(page, 'I accept');
  await expect.poll(() => path(phone)).toBe('/tabs/tabs/shop-categories');
});

test('a tapped notification opens the chat, and closes what would cover it', async ({ phone, backend }) => {
  const page = await phone.start();
  await signIn(page, backend, shopper);
  await goTo(page, 'Profile');
  await tap(page, 'Choose an option');
  await page.locator('ion-action-sheet').waitFor();
  const data = { link: JSON.stringify({ type: 'adminMsg' }) };
  await phone.emit('FirebaseMessaging', 'notificationActionPerformed', { notification: { data } });
  await expect.poll(() => path(phone)).toBe('/tabs/tabs/chat-bot');
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
});

test('a shop with delivery areas offers to switch location on', async ({ phone, backend }) => {
  await backend.change('features/multiRegion', { active: true, regionType: 'area' });
  phone.isLocationOn = false;
  await signIn(await phone.start(), backend, shopper);
  await expect.poll(() => phone.isLocationOn).toBe(true);
  await backend.change('features/multiRegion', { active: false });
});

test('an agent navigates with another app, while the position is still reported', async ({
  phone,
  backend,
}) => {
  const page = await phone.start();
  await signIn(page, backend, agent);
  await page.getByRole('tab', { name: 'Orders' }).click();
  await tap(page, 'Continue');
  await expect.poll(() => phone.positionWatcher).toBeDefined();
  await tap(page, 'Open in Google Maps');
  expect(phone.openedLinks).toEqual([expect.stringContaining('https://www.google.com/maps/dir/')]);
  await phone.moveInBackground(9.95, 76.28);
  await expect
    .poll(async () => (await backend.list('agentPositions'))[demoUsers.deliveryAgent.uid])
    .toMatchObject({ latitude: 9.95, longitude: 76.28 });
});

test("an agent who has refused the location for good is led to the phone's settings", async ({
  phone,
  backend,
}) => {
  phone.permissions.location = 'denied';
  const page = await phone.start();
  await signIn(page, backend, agent);
  await page.getByRole('tab', { name: 'Orders' }).click();
  await tap(page, 'Continue');
  await tap(page, 'Open settings');
  await expect.poll(() => phone.positionWatcher).toBeDefined();
});

test('the app replaces itself with the build that the server has', async ({ phone, backend }) => {
  await backend.change('settings/environment', { codepush: true });
  phone.isOutdated = true;
  await phone.start();
  const { id } = (await (await fetch(backend.url + endpoints.appRelease)).json()) as AppRelease;
  await expect.poll(() => phone.releaseId).toBe(id);
  await expect.poll(() => phone.isReleaseConfirmed).toBe(true);
  await backend.change('settings/environment', { codepush: false });
});

test.for([
  ['fails', 'throw new Error()'],
  ['waits forever', ''],
] as const)(
  'the app leaves an update whose start %s, and does not try it again',
  async ([, script], { phone, backend }) => {
    await backend.change('settings/environment', { codepush: true });
    phone.isOutdated = true;
    phone.releaseScript = script;
    const page = await phone.start();
    await expect.poll(() => phone.lastReleaseId).toBeDefined();
    await expect.poll(() => phone.releaseId).toBeUndefined();
    await signIn(page, backend, shopper);
    expect(phone.releaseId).toBeUndefined();
    await backend.change('settings/environment', { codepush: false });
  },
);

test('the app leads to its store while the shop requires another version', async ({ phone, backend }) => {
  const page = await phone.start();
  const settings = { forceUpdate: true, appVersion: '999.0.0', appPackageName: 'com.example.shop' };
  await backend.put('settings/app', settings);
  await phone.reload();
  await expect.poll(() => phone.preferences.get('newUpdateAvailable')).toBe('true');
  await phone.reload();
  await page.getByText('This app needs to be updated').waitFor();
  await tap(page, 'Update');
  await expect
    .poll(() => phone.openedLinks)
    .toEqual(['https://play.google.com/store/apps/details?id=com.example.shop']);
  await backend.put('settings/app', {});
});
