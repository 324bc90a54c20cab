import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import { demoUsers } from '#backend/demo/users';
import { navigate, payWith, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('the order stores the address, slot, note, coupon and total from the summary, also after a look at other pages', async ({
  page,
  backend,
}) => {
  const existingIds = Object.keys(await backend.list('orders'));
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await tap(page, 'Add to cart');
  await page.locator('ion-header ion-button:has(ion-icon[name^=cart]):visible').click();
  const cart = page.locator('app-user-cart');
  for (let quantity = 2; quantity <= 6; quantity++)
    await cart.getByRole('button', { name: 'One more' }).click();
  await tap(page, 'Checkout');

  const summary = page.locator('app-order-summary');
  await summary.getByPlaceholder('Add a note').first().fill('Please ring twice');
  await tap(page, 'Change Or Add Address');
  await page.locator('app-select-address').getByText('48, Infopark Road').waitFor();
  await page.reload();
  await page.locator('app-select-address').getByText('48, Infopark Road').click();
  await tap(page, 'Deliver Here');
  await summary.getByText('48, Infopark Road').waitFor();

  const slotButtons = summary.locator('app-delivery-slot ion-segment-button');
  await slotButtons.nth(1).click();
  await slotButtons.filter({ hasText: '09:00 AM - 12:00 PM' }).click();

  await summary.getByText('Apply coupon').click();
  const coupon = page.locator('app-apply-coupons ion-card', { hasText: 'WELCOME50' });
  await coupon.getByText('Apply', { exact: true }).click();
  await summary.getByText('WELCOME50 applied').waitFor();
  const total = await summary.locator('ion-footer b').innerText();

  await tap(page, 'Place Order');
  await page.locator('app-payment-form ion-item').first().waitFor();
  await navigate(page, () => page.goBack().then(() => {}));
  await page.reload();
  await summary.getByText('WELCOME50 applied').waitFor();
  await navigate(page, () => summary.locator('app-page-header').getByRole('button').first().click());
  await tap(page, 'Checkout');
  await summary.getByText('WELCOME50 applied').waitFor();
  await tap(page, 'Place Order');
  await payWith(page, 'Cash on delivery');
  await page.getByText('Order has been placed successfully!').waitFor();
  await tap(page, 'OK');

  const placed = Object.entries(await backend.list<Order>('orders')).filter(
    ([id]) => !existingIds.includes(id),
  );
  expect(placed).toHaveLength(1);
  const [, order] = placed[0]!;
  expect(order).toMatchObject({
    status: 'Confirmed',
    userId: demoUsers.shopper.uid,
    address: { address: expect.stringContaining('48, Infopark Road') },
    scheduledTime: { start: '09:00 AM', end: '12:00 PM' },
    ...{ couponName: 'WELCOME50', couponDiscount: 50 },
  });
  expect(order.products[0]).toMatchObject({ quantity: 6, commentMsg: 'Please ring twice' });
  const rupees = new Intl.NumberFormat('en-IN', { style: 'currency', currency: 'INR' });
  expect(rupees.format(order.totalAmountToPaid)).toBe(total);

  await page.locator('app-user-order-history').getByText(`ORD${order.orderId}`).waitFor();
});
