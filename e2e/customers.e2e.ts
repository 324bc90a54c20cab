import { expect } from 'vitest';
import type { Feedback } from '#domain/feedback/feedback';
import { demoUsers } from '#backend/demo/users';
import { goTo, navigate, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { chooseAction, confirm, openTab, pickPhoto, row, rows } from './support/staff-actions.ts';

const { administrator, shopper, shopperWithLongName, shopperWithoutAddress } = demoUsers;

test('a contact message and feedback with photos reach the administrator', async ({
  backend,
  page,
  newPage,
}) => {
  await goTo(page, 'Contact us');
  await page.getByLabel('Full name').fill('Nila Raj');
  await page.getByLabel('Phone number').fill('9876543210');
  await page.getByLabel('Email').fill('nila@example');
  await page.getByLabel('Details').fill('Do you deliver on Sundays?');
  await tap(page, 'Submit');
  await page.getByText('please fill email properly').waitFor();
  await page.getByLabel('Email').fill('nila@example.com');
  await tap(page, 'Submit');
  await page.getByText('Your request has been sent').waitFor();

  const customer = await newPage();
  await signIn(customer, backend, shopperWithLongName.phoneNo.slice(3));
  await goTo(customer, 'Feedback');
  await customer.getByPlaceholder('Enter your feedback here').last().fill('The box arrived dented');
  const unreadable = { name: 'photo.heic', mimeType: 'image/heic', buffer: Buffer.from('ftypheic') };
  await pickPhoto(customer, 'Add Images', [unreadable]);
  await customer.getByText('This image cannot be read').waitFor();
  await tap(customer, 'OK');
  await pickPhoto(customer, 'Add Images');
  await expect.poll(() => customer.locator('app-image-attachments img').count()).toBe(2);
  let uploads = 0;
  await customer.route('**/files/feedbacks/**', route =>
    ++uploads === 2 ? route.abort() : route.continue(),
  );
  await tap(customer, 'Save');
  await customer.getByText('Something went wrong').waitFor();
  await tap(customer, 'OK');
  await tap(customer, 'Save');
  await customer.getByText('Feedback has been submitted successfully.').waitFor();
  const feedbacks = Object.values(await backend.list<Feedback>('feedbacks'));
  expect(feedbacks.filter(({ description }) => description === 'The box arrived dented')).toEqual([
    expect.objectContaining({
      userId: shopperWithLongName.uid,
      images: [expect.anything(), expect.anything()],
    }),
  ]);

  const admin = await newPage();
  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await admin.goto('/all-feedbacks');
  await openTab(admin, 'Contact us');
  await admin.getByRole('listitem').filter({ hasText: 'on Sundays?' }).getByText('+919876543210').waitFor();
  await openTab(admin, 'Feedback');
  await admin.getByRole('listitem').filter({ hasText: 'arrived dented' }).getByRole('button').click();
  const photo = admin.locator('app-feedback-details img').first();
  await expect.poll(() => photo.evaluate(image => Reflect.get(image, 'naturalWidth'))).toBe(200);
});

test("the administrator manages a customer, and the customer's open app follows", async ({
  backend,
  newPage,
}) => {
  await backend.put('settings/environment', { priceReqFeature: true, priceForRetail: true });
  await backend.put('products/retail-rice', {
    prodName: 'Retail rice',
    prodPrice: 200,
    discountedPrice: 200,
    retailDiscount: 25,
    status: true,
    productQty: '',
    categories: [],
    images: [],
    createdAt: new Date(),
    sortedAt: new Date(),
  });
  const [customer, admin] = [await newPage(), await newPage()];
  await signIn(customer, backend, shopper.phoneNo.slice(3));
  await tap(customer, 'Request Prices');
  await customer.getByText('Your price request has been sent').waitFor();
  await confirm(customer, 'OK');

  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await goTo(admin, 'Price Requests');
  await row(admin, shopper.name).locator('ion-toggle').click();
  await admin.getByText('Prices are now active for this user.').waitFor();
  await customer.getByText('Request Prices').waitFor({ state: 'detached' });

  await goTo(customer, 'My Wallet');
  await admin.goto('/tabs/tabs/admin-allusers');
  await admin.locator('app-admin-allusers').getByRole('searchbox').fill('menon');
  await expect.poll(() => rows(admin).count()).toBe(1);
  await navigate(admin, () => row(admin, shopper.name).getByText(shopper.name).click());
  await openTab(admin, 'Wallet');
  const balance = customer.locator('app-user-wallet dd').first();
  const amountOf = async () => Number((await balance.innerText()).replace(/[^\d.]/g, ''));
  const before = await amountOf();
  await tap(admin, 'Add money');
  await admin.getByLabel('Enter amount').fill('100');
  await admin.locator('app-add-money .save').dblclick();
  await confirm(admin, 'OK');
  await admin.locator('ion-alert').waitFor({ state: 'detached' });
  await expect.poll(amountOf).toBe(before + 100);

  await tap(admin, 'Charge User');
  const charge = admin.locator('app-charge-user');
  await charge.getByLabel('Enter amount').fill(String(Math.ceil(before) + 101));
  await charge.getByLabel('Enter message').fill('Broken crate');
  await charge.locator('.save').click();
  await charge.getByText('Not enough balance!').first().waitFor();
  await charge.getByLabel('Enter amount').fill('30');
  await charge.locator('.save').click();
  await confirm(admin, 'OK');
  await admin.locator('app-wallet-transactions').getByText('Broken crate').waitFor();
  await expect.poll(amountOf).toBe(before + 70);

  await customer.goto('/product-details;of=retail-rice');
  await customer.getByText('₹200.00').first().waitFor();
  await admin.goto('/tabs/tabs/admin-allusers');
  await chooseAction(admin, shopper.name, 'Make retailer');
  await row(admin, shopper.name).getByText('Retailer', { exact: true }).waitFor();
  await customer.getByText('₹150.00').first().waitFor();

  await chooseAction(admin, shopper.name, 'Block');
  await admin.locator('ion-alert').getByRole('button', { name: 'Block', exact: true }).click();
  await row(admin, shopper.name).getByText('Blocked').waitFor();
  await customer.getByText('Your account has been blocked').waitFor();

  await chooseAction(admin, shopper.name, 'Unblock');
  await admin.getByText(`Are you sure you want to unblock this user ${shopper.name}?`).waitFor();
  await confirm(admin, 'Unblock');
  await row(admin, shopper.name).getByText('Blocked').waitFor({ state: 'detached' });
});

test("the chat opens a customer's wallet, and a new role moves them to another list", async ({
  backend,
  page,
}) => {
  const { name, phoneNo } = shopperWithoutAddress;
  await signIn(page, backend, administrator.phoneNo.slice(3));
  await page.goto('/tabs/tabs/admin-allusers');
  await chooseAction(page, name, 'Message user');
  await page.locator('app-admin-chat [heading]').waitFor();
  await page.locator('app-admin-chat').getByRole('button', { name: 'Options', exact: true }).click();
  await tap(page, 'Wallet');
  const details = page.locator('app-admin-allusers-details');
  await details.getByText(phoneNo).waitFor();
  await details.getByText('Cashback Balance').waitFor();

  await page.goto('/tabs/tabs/admin-allusers');
  await chooseAction(page, name, 'Make delivery agent');
  await confirm(page, 'OK');
  await page.getByText('made as delivery agent!').waitFor();
  await row(page, name).waitFor({ state: 'detached' });
  await openTab(page, 'Delivery');
  await row(page, name).waitFor();
});
