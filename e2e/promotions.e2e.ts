import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { BannerLink } from '#domain/links/banner-link';
import type { Banner } from '#domain/promo/banner';
import { BEST_SELLERS_PATH, type BestSeller } from '#domain/promo/best-seller';
import type { Offer } from '#domain/promo/offer';
import type { PromoVideo } from '#domain/promo/promo-popup';
import { subcategoryLink } from '#backend/demo/catalog';
import { goTo, navigate, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import {
  chooseAction,
  confirm,
  fill,
  goBack,
  openModal,
  openSettings,
  pickPhoto,
  row,
  rows,
} from './support/staff-actions.ts';
import { dragFinger } from './support/touch.ts';

const ADMIN = '1000000001';
const offer = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name });
const newestFirst = <T extends { sortedAt: Date }>(records: Record<string, T>) =>
  Object.values(records).sort((a, b) => +new Date(b.sortedAt) - +new Date(a.sortedAt));
const toggleActive = (page: Page) => page.getByRole('switch', { name: 'Active' }).click();

async function linkTo(page: Page, kind: string, name: string): Promise<void> {
  await openModal(page, kind);
  await page.getByRole('searchbox').fill(name);
  await row(page, name).getByText(name, { exact: true }).click();
  await page.locator('ion-modal').waitFor({ state: 'detached' });
}

async function expectInvalid(page: Page, message: string): Promise<void> {
  await tap(page, 'Save');
  await page.getByRole('status').getByText(message).waitFor();
}

async function save(page: Page): Promise<void> {
  await tap(page, 'Save');
  await page.getByText('has been saved').waitFor();
  await page.locator('ion-toast').waitFor({ state: 'detached' });
}

test('a shopper follows a new offer, which is gone once it is deleted', async ({
  page,
  newPage,
  backend,
}) => {
  await signIn(page, backend, ADMIN);
  await goTo(page, 'Offers');
  await navigate(page, () => tap(page, 'Add offer'));
  await expectInvalid(page, 'Please enter offer name');
  await fill(page, { 'Offer name': 'Rainy days', 'Offer description': 'Stay dry for less.' });
  await pickPhoto(page, 'Upload images');
  await linkTo(page, 'Product', 'Umbrella');
  await navigate(page, () => tap(page, 'Save offer'));
  await expect.poll(() => rows(page).first().innerText()).toContain('Rainy days');
  await dragFinger(row(page, 'Rainy days').locator('ion-reorder'), { y: 70 });
  await expect.poll(async () => newestFirst(await backend.list<Offer>('offers'))[1]?.name).toBe('Rainy days');

  const shopper = await newPage();
  await signIn(shopper, backend, '1000000005');
  const openTab = (name: string) => shopper.getByRole('tab', { name }).click();
  await openTab('Offers');
  await offer(shopper, 'Rainy days').locator('img[src*="/files/"]').waitFor();
  await navigate(shopper, () => shopper.getByText('Stay dry for less.').click());
  await shopper.locator('app-product-details').getByText('Umbrella').first().waitFor();
  await goBack(shopper);

  // A link to several products lists them.
  await navigate(shopper, () => tap(shopper, 'Everything mango'));
  await expect.poll(() => shopper.locator('app-tagged-items app-product-card').count()).toBe(3);
  await goBack(shopper);

  await chooseAction(page, 'Rainy days', 'Delete');
  await confirm(page, 'Delete');
  await row(page, 'Rainy days').waitFor({ state: 'detached' });
  await navigate(shopper, () => openTab('Home'));
  await openTab('Offers');
  await offer(shopper, 'Everything mango').waitFor();
  await expect.poll(() => shopper.locator('app-offer-card', { hasText: 'Rainy days' }).count()).toBe(0);
});

test('a pop-up opens its link in another language, until it is switched off', async ({
  page,
  newPage,
  backend,
}) => {
  await signIn(page, backend, ADMIN);
  await goTo(page, 'Settings');
  await openSettings(page, 'Promo pop-up');
  await toggleActive(page);
  await tap(page, 'Remove');
  await expectInvalid(page, 'An active pop-up needs a banner');
  await pickPhoto(page, 'Upload');
  await linkTo(page, 'Product', 'Croissant');
  await save(page);

  const guest = await newPage({ language: 'ar' });
  await guest.locator('app-promo-popup img[src*="/files/"]').click();
  await guest.locator('app-product-details').getByText('Croissant').first().waitFor();

  await toggleActive(page);
  await save(page);
  // The sign-in starts from the menu, which a pop-up would cover.
  const shopper = await newPage();
  await shopper.locator('app-product-card').first().waitFor();
  await signIn(shopper, backend, '1000000005');
  expect(await shopper.locator('app-promo-popup').count()).toBe(0);
});

test('edits a banner slot, the promo video and the best sellers', async ({ page, backend }) => {
  await signIn(page, backend, ADMIN);
  await goTo(page, 'Settings');
  await openSettings(page, 'Banners');
  await page.getByRole('switch', { name: 'Show banners' }).click();
  await expect.poll(() => backend.list('features')).toMatchObject({ banners: { isActive: false } });
  await navigate(page, () => row(page, 'Banner 10').click());
  await toggleActive(page);
  await expectInvalid(page, 'An active banner needs an image');
  await pickPhoto(page, 'Upload');
  await linkTo(page, 'Service', 'Knives sharpened');
  await save(page);
  expect((await backend.list<Banner>('features/banners/images'))['image10']).toMatchObject({
    active: true,
    org: expect.stringContaining('/files/'),
    link: { type: 'Service', serviceData: { id: 'knives-sharpened' } },
  });
  await goBack(page);
  await row(page, 'Banner 10').getByText('Knives sharpened').waitFor();
  await goBack(page);

  await openSettings(page, 'Promo video');
  await toggleActive(page);
  await fill(page, { 'YouTube video ID': '' });
  await expectInvalid(page, 'Please enter the YouTube video ID');
  await fill(page, { 'YouTube video ID': 'abc' });
  await save(page);
  expect(await backend.list<PromoVideo>('videos')).toMatchObject({
    promo: { active: true, videoId: 'abc', thumbnail: { mob: expect.any(String) } },
  });
  await goBack(page);

  await openSettings(page, 'Best sellers');
  await expect.poll(() => rows(page).count()).toBe(6);
  await dragFinger(row(page, 'Tender coconut').locator('ion-reorder'), { y: -70 });
  await expect
    .poll(async () => newestFirst(await backend.list<BestSeller>(BEST_SELLERS_PATH))[0]?.data.prodName)
    .toBe('Tender coconut');
  await openModal(page, 'Add new');
  const picker = page.locator('app-best-sellers-modal');
  const entries = page.locator('app-admin-best-sellers app-resource-row');
  const addButtons = picker.getByRole('button', { name: /^add$/i });
  for (const count of [7, 8, 9, 10]) {
    await addButtons.first().click();
    await expect.poll(() => entries.count()).toBe(count);
  }
  await addButtons.first().click();
  await page.getByText('Already 10 products in best sellers').waitFor();
  await tap(page, 'Close');
  await picker.waitFor({ state: 'detached' });
  await chooseAction(page, 'Country eggs', 'Delete');
  await confirm(page, 'Delete');
  await expect.poll(() => entries.count()).toBe(9);
});

test('each type of link opens its target', async ({ page, backend }) => {
  const service = (await backend.list<object>('services'))['knives-sharpened'];
  const serviceData = { ...service, id: 'knives-sharpened' };
  const targets: [link: BannerLink, screen: string, text: string][] = [
    [
      { type: 'Category', id: 'fruit', name: 'Fruit', isSubcategories: true },
      'shop-subcategories',
      'In season',
    ],
    [{ type: 'Category', id: 'fruit', name: 'Fruit' }, 'shop', 'Pineapple'],
    [{ type: 'Category', ids: ['fruit', 'vegetables'] }, 'tagged-items', 'Vegetables'],
    [subcategoryLink('Bread'), 'shop', 'Croissant'],
    [{ type: 'Brand', id: 'periyar-dairy', name: 'Periyar Dairy' }, 'shop', 'Farm milk'],
    [{ type: 'Brand', ids: ['periyar-dairy', 'palakkad-mills'] }, 'tagged-items', 'Palakkad Mills'],
    [{ type: 'Search', id: '', name: 'pineapple' }, 'search-items', 'Vazhakulam'],
    [{ type: 'Service', id: serviceData.id, serviceData }, 'service-response', 'Knives sharpened'],
    [{ type: 'Refer and earn' }, 'user-referral', 'Your friend gets'],
    [{ type: 'Membership' }, 'membership', 'Velmora Family'],
    [{ type: 'page', id: 'from-the-hills' }, 'custom-page', 'From the hills'],
    [{ type: 'contactUs' }, 'contact', 'Market Road'],
    [{ type: 'feedback' }, 'user-feedback', 'Feedback'],
    [{ type: 'cart' }, 'user-cart', 'Start shopping'],
    [{ type: 'wishlist' }, 'user-wishlist', 'Orange juice'],
    [{ type: 'adminMsg' }, 'chat-bot', 'Welcome to Velmora'],
  ];
  const [{ sortedAt }] = Object.values(await backend.list<Offer>('offers')) as [Offer];
  for (const [index, [link]] of targets.entries())
    await backend.put(`offers/link-${index}`, { name: `Link ${index}`, link: { link }, sortedAt });

  await signIn(page, backend, '1000000005');
  await navigate(page, () => page.getByRole('tab', { name: 'Offers' }).click());
  for (const [index, [, screen, text]] of targets.entries()) {
    await navigate(page, () => page.getByRole('button', { name: `Link ${index}`, exact: true }).click());
    await page.locator(`app-${screen}:visible`).getByText(text).first().waitFor();
    await navigate(page, async () => void (await page.goBack()));
  }
  for (const index of targets.keys()) await backend.delete(`offers/link-${index}`);
});
