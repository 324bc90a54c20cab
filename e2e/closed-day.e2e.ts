import { expect } from 'vitest';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { fromShopTime } from '#domain/time/shop-clock';
import { subscriptionSettings } from '#backend/demo/features';
import { demoUsers } from '#backend/demo/users';
import { signIn } from './support/actions.ts';
import { movableClockTest as test } from './support/fixtures.ts';
import { subscribeToWater } from './support/subscribe.ts';

const TIME_ZONE = 'Asia/Kolkata';
const { administrator, shopper } = demoUsers;

test('staff close a day, and a subscriber reads that its delivery waits, and later that it has moved', async ({
  backend,
  page: customer,
  newPage,
}) => {
  await backend.put('settings/subscription', subscriptionSettings);
  await subscribeToWater(backend);
  await signIn(customer, backend, shopper.phoneNo.slice(3));
  const readWater = async () => Object.values(await backend.list<ProductSubscription>('subscriptions'))[0]!;
  const [holiday, nextDay] = (await readWater()).ordersAt as [string, string];

  const staff = await newPage({ device: 'laptop' });
  await signIn(staff, backend, administrator.phoneNo.slice(3));
  await staff.goto('/delivery-settings');
  const slots = staff.locator('app-manage-slots');
  const noon = fromShopTime(holiday, '12:00', TIME_ZONE);
  await slots.getByLabel('Select Date').selectOption(slotsDocumentId(noon, TIME_ZONE));
  // The times of a day that staff have not edited yet are offered as closed.
  await slots.getByRole('button', { name: 'Update' }).click();
  await staff.getByText('Slot data saved successfully').waitFor();

  const countDeliveries = async () => Object.keys(await backend.list('orders')).length;
  backend.setClock(fromShopTime(holiday, '00:01', TIME_ZONE));
  await expect.poll(async () => (await readWater()).postponed).toEqual({ day: holiday, reason: 'shop' });
  await customer.goto('/user-subscriptions');
  const card = customer.locator('app-subscription-card', { hasText: 'Drinking water' });
  await card.getByText('The store is not delivering at the moment.').waitFor();
  expect((await readWater()).ordersAt).toContain(holiday);
  backend.setClock(fromShopTime(holiday, '20:00', TIME_ZONE));
  await expect.poll(async () => (await readWater()).ordersAt).not.toContain(holiday);
  await customer.reload();
  await card.getByText('The store did not deliver on this day.').waitFor();
  expect(await countDeliveries()).toBe(0);
  backend.setClock(fromShopTime(nextDay, '00:01', TIME_ZONE));
  await expect.poll(countDeliveries).toBe(1);
  await staff.goto('/tabs/tabs/admin-orders');
  await staff.locator('app-order-card:visible', { hasText: 'Drinking water' }).waitFor();
});
