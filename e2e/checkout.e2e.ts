import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import { demoUsers } from '#backend/demo/users';
import { signIn, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a shopper orders what she has in her cart, for what the summary says', async ({ phone, shop }) => {
  const earlier = Object.keys(await shop.list('orders'));
  await signIn(phone, shop, demoUsers.shopper.phoneNo.slice(3));
  await tap(phone, 'Add to Cart');
  await phone.locator('ion-header ion-button:has(ion-icon[name^=cart]):visible').click();
  const cart = phone.locator('app-user-cart');
  for (let pieces = 2; pieces <= 6; pieces++) await cart.getByRole('button', { name: 'One more' }).click();
  await tap(phone, 'Checkout');

  const summary = phone.locator('app-order-summary');
  await tap(phone, 'Change Or Add Address');
  await phone.locator('app-select-address').getByText('48, Infopark Road').click();
  await tap(phone, 'Deliver Here');
  await summary.getByText('48, Infopark Road').waitFor();

  const times = summary.locator('app-delivery-slot ion-segment-button');
  await times.nth(1).click();
  await times.filter({ hasText: '09:00 AM - 12:00 PM' }).click();
  await summary.getByPlaceholder('Ripe or green?').first().fill('Please ring twice');

  await summary.getByText('Apply coupon').click();
  const coupon = phone.locator('app-apply-coupons ion-card', { hasText: 'WELCOME50' });
  await coupon.getByText('Apply', { exact: true }).click();
  await summary.getByText('WELCOME50 applied').waitFor();
  const total = await summary.locator('ion-footer b').innerText();
  await tap(phone, 'Place Order');
  await phone.getByText('Your order has been placed').waitFor();
  await tap(phone, 'OK');

  const placed = Object.entries(await shop.list<Order>('orders')).filter(([id]) => !earlier.includes(id));
  expect(placed).toHaveLength(1);
  const [, order] = placed[0]!;
  expect(order).toMatchObject({
    status: 'Pending',
    userId: demoUsers.shopper.uid,
    address: { address: expect.stringContaining('48, Infopark Road') },
    scheduledTime: { start: '09:00 AM', end: '12:00 PM' },
    ...{ couponName: 'WELCOME50', couponDiscount: 50 },
  });
  expect(order.products[0]).toMatchObject({ quantity: 6, commentMsg: 'Please ring twice' });
  const rupees = new Intl.NumberFormat('en-IN', { style: 'currency', currency: 'INR' });
  expect(rupees.format(order.totalAmountToPaid)).toBe(total);

  await phone.getByText('Orders', { exact: true }).last().click();
  await phone.locator('app-user-order-history').getByText(`ORD${order.orderId}`).waitFor();
});
