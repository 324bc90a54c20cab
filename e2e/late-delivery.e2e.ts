import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import { addDays, shopDay } from '#domain/time/shop-day';
import { delivery } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { payWith, signIn, tap } from './support/actions.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';
import { confirm } from './support/staff-actions.ts';

const timeZone = 'Asia/Kolkata';
const PASSED = 'Planned time has passed';
const CLOSED = 'Planned time no longer available';

test('a customer who pays late chooses another time, and learns with the staff that it was closed', async ({
  backend,
  newPage,
}) => {
  const orders = () => backend.list<Order>('orders');
  const [id, { orderId, userId }] = Object.entries(await orders()).find(
    ([, { status, payment, storePickupObj }]) =>
      status === 'Pending' && !payment.mode && !payment.status && storePickupObj.charges === undefined,
  )!;
  const [slot] = delivery.timeSchedules;
  await backend.change(`orders/${id}`, {
    status: 'Confirmed',
    scheduledDate: addDays(new Date(), -2, timeZone),
    scheduledTime: slot,
  });
  const staff = await newPage({ device: 'laptop' });
  await signIn(staff, backend, demoUsers.administrator.phoneNo.slice(3));
  await staff.goto('/tabs/tabs/admin-orders');
  const card = staff.locator('app-order-card:visible', { hasText: `ORD${orderId}` });
  await card.getByText(PASSED).waitFor();
  await card.getByText('Unpaid, items reserved').waitFor();

  const customer = await newPage();
  const { phoneNo } = Object.values(demoUsers).find(({ uid }) => uid === userId)!;
  await signIn(customer, backend, phoneNo.slice(3));
  const openDetails = (page: Page) => page.goto(`/user-order-details;of=${orderId}`);
  await openDetails(customer);
  await customer.getByText(PASSED).waitFor();
  await tap(customer, /do payment/i);
  const page = customer.locator('app-order-payment');
  await page.getByText(PASSED).waitFor();
  const payCash = async () => {
    await tap(customer, /cash on delivery/i);
    await confirm(customer, 'Yes');
  };
  await payCash();
  await customer.getByText('Please select delivery date and time.').waitFor();
  await confirm(customer, 'OK');
  await page.locator('.days ion-segment-button').first().click();
  await page.locator('ion-segment-button', { hasText: '09:00 AM' }).click();
  await payCash();
  await confirm(customer, 'OK');
  await card.getByText(PASSED).waitFor({ state: 'detached' });

  const { scheduledDate, scheduledTime, payment } = (await orders())[id]!;
  expect({ scheduledTime, mode: payment.mode }).toEqual({ scheduledTime: slot, mode: 'cash' });
  await openDetails(customer);
  await customer.getByText(/09:00 AM/).waitFor();
  await backend.put(`features/delivery/manageSlots/${slotsDocumentId(new Date(scheduledDate), timeZone)}`, {
    slots: [{ ...slot, active: false, orderLimit: 0, orderCreated: 0 }],
  });
  await Promise.all([card, customer].map(place => place.getByText(CLOSED).waitFor()));
  await staff.goto(`/order-details;of=${orderId}`);
  await staff.locator('.marks').getByText(CLOSED).waitFor();
});

test('a customer who pays after the confirmation keeps the time that their order has filled', async ({
  backend,
  page,
}) => {
  const find = async (fits: (order: Order) => boolean) =>
    Object.entries(await backend.list<Order>('orders')).find(([, order]) => fits(order))!;
  const [id, { orderId, userId, ledger }] = await find(
    ({ status, payment, storePickupObj }) =>
      status === 'Pending' && !payment.mode && !payment.status && storePickupObj.charges === undefined,
  );
  const [slot] = delivery.timeSchedules;
  const date = addDays(shopDay(new Date(), timeZone), 1, timeZone);
  const full = { ...slot, active: true, orderLimit: 1, orderCreated: 1 };
  await backend.put('features/delivery', { ...delivery, isDeliveryScheduleMandatory: true });
  await backend.put(`features/delivery/manageSlots/${slotsDocumentId(date, timeZone)}`, { slots: [full] });
  const agreed = { scheduledDate: date, scheduledTime: slot };
  await backend.change(`orders/${id}`, {
    ...agreed,
    status: 'Confirmed',
    ledger: { ...ledger, slot: { ...slot, date } },
  });
  const { phoneNo } = Object.values(demoUsers).find(({ uid }) => uid === userId)!;
  await signIn(page, backend, phoneNo.slice(3));
  await page.goto(`/order-payment;of=${orderId}`);
  const schedule = page.locator('app-order-payment ion-card', { hasText: 'Delivery Schedule' });
  await schedule.getByText('09:00 AM - 12:00 PM').waitFor();
  expect(await schedule.locator('ion-segment').count()).toBe(0);
  await payWith(page, /cash on delivery/i);
  await page.getByText('Payment Mode has been set to cash').waitFor();
  const [, paid] = await find(order => order.orderId === orderId);
  expect(paid).toMatchObject({ scheduledTime: slot, payment: { mode: 'cash' } });
  expect(new Date(paid.scheduledDate)).toEqual(date);
});
