import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ChatThread } from '#domain/chat/chat-thread';
import { FlakyProxy } from '#testing/flaky-proxy';
import { createTestJpeg } from '#testing/photo';
import { demoUsers } from '#backend/demo/users';
import { closeWithBackButton, signIn, signOut, tap } from './support/actions.ts';
import { connectAsAdmin } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';

const { administrator, shopper, shopperWithLongName, shopperWithoutAddress, vendor } = demoUsers;

const bubbles = (page: Page) => page.locator('app-message-bubble:visible');
const openTab = (page: Page, name: string) => page.locator('ion-tab-button', { hasText: name }).click();

async function send(page: Page, text: string): Promise<void> {
  await page.locator('app-message-composer textarea:visible').fill(text);
  await tap(page, 'Send');
}

async function attachPhotos(page: Page, count: number): Promise<void> {
  const buffer = Buffer.from((await createTestJpeg(200, 150)).split(',')[1]!, 'base64');
  await tap(page, 'add images');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, 'Gallery')]);
  await chooser.setFiles(
    Array.from({ length: count }, (_, index) => ({ name: `${index}.jpg`, mimeType: 'image/jpeg', buffer })),
  );
}

test('shopper and staff exchange texts and photos, and a push reaches a closed browser', async ({
  newPage,
  backend,
}) => {
  const [customer, staff] = [await newPage(), await newPage()];
  await signIn(customer, backend, shopper.phoneNo.slice(3));
  await signIn(staff, backend, administrator.phoneNo.slice(3));
  await openTab(staff, 'Messages');
  const badge = customer.locator('ion-tab-button ion-badge');
  await badge.getByText('1').waitFor();
  await openTab(customer, 'Chat');
  await badge.waitFor({ state: 'detached' });

  await send(customer, '<b>Hello</b> www.example.com.');
  await attachPhotos(customer, 5);
  const firstThread = staff.locator('app-admin-home [role=listitem]').first();
  await firstThread.filter({ hasText: shopper.name }).locator('ion-badge', { hasText: '2' }).waitFor();
  await firstThread.click();
  await bubbles(staff).getByText('<b>Hello</b>').waitFor();
  expect(await bubbles(staff).getByRole('link').getAttribute('href')).toBe('http://www.example.com');
  await bubbles(staff).getByText('+ 1').click();
  await staff.getByText('1 / 5').waitFor();
  await tap(staff, 'Close');

  await attachPhotos(staff, 1);
  await customer.locator('app-message-bubble:not(.own) img[src*="/files/"]').waitFor();
  await send(staff, 'Thank you');
  await bubbles(customer).getByText('Thank you').waitFor();
  expect(await bubbles(customer).count()).toBe(5);

  const context = customer.context();
  await customer.goto('about:blank');
  await expect
    .poll(async () => (await backend.list<ChatThread>('chats'))[shopper.uid])
    .toMatchObject({ userActive: false, adminActive: true, unreadMsgs: 0, unreadAdminMsgs: 0 });
  await send(staff, 'Are you still there?');
  const outbox = await context.newPage();
  await outbox.goto('/outbox');
  const pushes = outbox.locator('article', { hasText: `browser:${shopper.uid}` });
  await pushes.filter({ hasText: 'Are you still there?' }).waitFor();
  expect(await pushes.count()).toBe(1);
  await pushes.getByRole('link').click();
  await bubbles(outbox).getByText('Are you still there?').waitFor();
});

test('the back button closes a photo on the first page of the app, and then leaves the app', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, shopperWithoutAddress.phoneNo.slice(3));
  await openTab(page, 'Chat');
  await attachPhotos(page, 1);
  await bubbles(page).locator('img[src*="/files/"]').waitFor();

  await page.goto('about:blank');
  await page.goto('/tabs/tabs/chat-bot');
  for (let visit = 0; visit < 2; visit++) {
    await bubbles(page).locator('img').last().click();
    await page.locator('app-image-modal img').waitFor();
    await closeWithBackButton(page.locator('app-image-modal'));
  }
  await page.reload();
  await bubbles(page).locator('img').last().waitFor();
  await page.goBack();
  await page.waitForURL('about:blank');
});

test('keeps a failed message for a retry, and shows the next user none of the chat', async ({
  newPage,
  backend,
}) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, shopperWithLongName.phoneNo.slice(3));
  await openTab(page, 'Chat');
  await bubbles(page).waitFor();

  network.disconnect();
  await send(page, 'First');
  await send(page, 'Second');
  const failed = bubbles(page).filter({ hasText: 'Not sent' });
  await expect.poll(() => failed.count(), { timeout: 40_000 }).toBe(2);
  network.restore();
  await failed.filter({ hasText: 'First' }).getByRole('button', { name: 'Try again' }).click();
  await expect
    .poll(async () => (await backend.list<ChatThread>('chats'))[shopperWithLongName.uid])
    .toMatchObject({ lastMessage: 'First', totalMsgs: 2, userActive: true });
  await expect.poll(() => failed.allInnerTexts()).toEqual([expect.stringContaining('Second')]);

  await openTab(page, 'Home');
  await signOut(page);
  await signIn(page, backend, vendor.phoneNo.slice(3));
  await openTab(page, 'Chat');
  await bubbles(page).waitFor();
  await expect
    .poll(() => page.locator('app-message-bubble').allInnerTexts())
    .toEqual([expect.stringContaining('Welcome')]);
  network.close();
});

test('sends a broadcast once, and then shows how long to wait', async ({ page, backend }) => {
  await signIn(page, backend, administrator.phoneNo.slice(3));
  await openTab(page, 'Messages');
  await tap(page, 'Broadcast Message');
  await tap(page, 'Send');
  await page.getByText('Please enter notification title').waitFor();
  await page.getByLabel('Notification Title').fill('Mango season');
  await attachPhotos(page, 2);
  await page.locator('app-image-attachments img').nth(1).waitFor();
  await tap(page, 'Send');
  await page.getByText('Message successfully broadcast').waitFor();
  await tap(page, 'OK');
  await expect
    .poll(async () => Object.values(await backend.list(`chats/${vendor.uid}/messages`)))
    .toContainEqual(
      expect.objectContaining({
        title: 'Mango season',
        message: null,
        images: [expect.anything(), expect.anything()],
      }),
    );

  await page.locator('app-broadcast-msg').waitFor({ state: 'detached' });
  await tap(page, 'Broadcast Message');
  await page.getByText('Please Wait for 24.0 hours').waitFor();
});

// The last test, because its messages enqueue thousands of jobs, for which others would have to wait.
test('opens a conversation of 5,000 messages at its end and pages back without jumping', async ({
  page,
  backend,
}) => {
  const { uid, phoneNo } = shopperWithoutAddress;
  const admin = await connectAsAdmin(backend);
  const write = (number: number) =>
    ({
      kind: 'set',
      path: `chats/${uid}/messages/m${number}`,
      data: { type: 'txt', author: 'admin', message: `Message ${number}.` },
    }) as const;
  for (let first = 1; first <= 5000; first += 250) {
    const writes = Array.from({ length: 250 }, (_, index) => write(first + index));
    await admin.request({ do: 'write', writeId: `batch-${first}`, writes });
  }
  await signIn(page, backend, phoneNo.slice(3));
  await openTab(page, 'Chat');
  const top = async (number: number) =>
    (await bubbles(page).getByText(`Message ${number}.`).boundingBox())!.y;
  await expect.poll(() => top(5000)).toSatisfy((y: number) => y > 600 && y < 800);

  for (const loaded of [30, 60, 90]) {
    expect(await bubbles(page).count()).toBe(loaded);
    const oldest = bubbles(page).getByText(`Message ${5001 - loaded}.`);
    // Scroll and measure in one step, before the older page can arrive.
    const before = await oldest.evaluate(
      (element: { scrollIntoView(options: object): void; getBoundingClientRect(): { y: number } }) => {
        element.scrollIntoView({ block: 'center' });
        return element.getBoundingClientRect().y;
      },
    );
    await expect.poll(() => bubbles(page).count()).toBe(loaded + 30);
    expect(Math.abs((await top(5001 - loaded)) - before)).toBeLessThan(2);
  }

  const before = await top(4911);
  await admin.request({ do: 'write', writeId: 'one-more', writes: [write(5001)] });
  await expect.poll(() => bubbles(page).count()).toBe(121);
  expect(Math.abs((await top(4911)) - before)).toBeLessThan(2);
  await tap(page, 'New messages');
  await expect.poll(() => top(5001)).toBeLessThan(800);
  await page.getByText('New messages').waitFor({ state: 'detached' });
});
