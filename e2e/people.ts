import type { Page } from 'playwright-core';
import { addresses } from '#domain/cloud/protocol';
import type { Shop } from '#testing/shop';
import { demoPeople } from '../backend/demo/people.ts';
import { TestClient } from '../backend/documents/testing/test-client.ts';

export const openMenu = (phone: Page): Promise<void> =>
  phone.locator('.ion-page:not(.ion-page-hidden) ion-menu-button').last().click();

/** What bears this text and nothing else; of several the one on top. */
export const tap = (phone: Page, text: string): Promise<void> =>
  phone
    .getByText(new RegExp(`^\\W*${text}\\s*$`, 'i'))
    .last()
    .click();

/** Beside a field that is being scrolled to, there is a disabled copy of it for a moment. */
export const field = (phone: Page, name: string) => phone.getByRole('textbox', { name, disabled: false });

export async function openSignIn(phone: Page): Promise<void> {
  await openMenu(phone);
  await tap(phone, 'Login / signup');
}

/** The code comes from the message that the shop has sent to this number. */
export async function enterCode(phone: Page, shop: Shop, phoneNo: string): Promise<void> {
  const slots = field(phone, 'Please enter OTP sent to');
  await slots.waitFor();
  await slots.fill(await shop.codeFor(phoneNo));
  await tap(phone, 'Submit');
}

/** Somebody whom the shop knows, up to the code. */
export async function sendCode(phone: Page, shop: Shop, phoneNo: string): Promise<void> {
  await openSignIn(phone);
  const skip = phone.getByText('Skip');
  const number = field(phone, 'Phone number');
  await skip.or(number).waitFor();
  if (await skip.isVisible()) await skip.click();
  await number.fill(phoneNo);
  await tap(phone, 'Submit');
  await enterCode(phone, shop, phoneNo);
}

export async function signIn(phone: Page, shop: Shop, phoneNo: string): Promise<void> {
  await sendCode(phone, shop, phoneNo);
  await phone.locator('app-home').waitFor({ state: 'detached' });
}

/** From the open menu. */
export async function signOut(phone: Page): Promise<void> {
  await tap(phone, 'Logout');
  await tap(phone, 'OK');
}

/** The administrator at a screen of their own, for what has no screen in a journey. */
export async function administrator(shop: Shop): Promise<TestClient> {
  const { phoneNo } = demoPeople.administrator;
  const client = await TestClient.open(shop.address.replace('http', 'ws') + addresses.socket);
  const { verificationId } = await client.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  await client.ask({ do: 'signInWithCode', verificationId, code: await shop.codeFor(phoneNo) });
  return client;
}
