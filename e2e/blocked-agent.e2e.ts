import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { signIn } from './support/actions.ts';
import { connectAs } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';
import { chooseAction, chooseOption, openTab, row } from './support/staff-actions.ts';

const { administrator, deliveryAgent, shopper, shopperWithLongName: newAgent } = demoUsers;

/** Orders pickle, to be paid in cash at the door. */
async function placeOrder(backend: BackendProcess): Promise<Order> {
  const client = await connectAs(backend, shopper);
  const buyer = new TestShopper(client, shopper.uid);
  const order = await buyer.order({ items: [['mango-pickle', 1]], fields: { autoConfirmOrder: true } });
  const placed = await buyer.place(order);
  await buyer.call('payments-paymentWithCash', placed);
  client.socket.close();
  return placed;
}

const card = (page: Page, { orderId }: Order) =>
  page
    .locator(':is(app-order-card, app-delivery-order):visible')
    .filter({ has: page.getByText(`ORD${orderId}`, { exact: true }) })
    .first();

test("staff find the orders of a blocked agent's customers, and the new agent gets the next ones", async ({
  backend,
  newPage,
}) => {
  await backend.put('payment/info', { ...pricingSettings.payment, autoConfirmOrder: true });
  const users = await backend.list<User>('users');
  await backend.put(`users/${shopper.uid}`, {
    ...users[shopper.uid],
    defaultDeliveryAgentId: deliveryAgent.uid,
  });
  await backend.put(`users/${newAgent.uid}`, { ...users[newAgent.uid], role: 'deliveryAgent' });
  const [staff, agent, replacement] = [await newPage({ device: 'laptop' }), await newPage(), await newPage()];
  await signIn(staff, backend, administrator.phoneNo.slice(3));
  await signIn(agent, backend, deliveryAgent.phoneNo.slice(3));
  await signIn(replacement, backend, newAgent.phoneNo.slice(3));
  for (const page of [agent, replacement]) await page.goto('/tabs/tabs/delivery-orders');

  const assigned = await placeOrder(backend);
  await card(agent, assigned).waitFor();
  await staff.goto('/tabs/tabs/admin-allusers');
  await openTab(staff, 'Delivery');
  await chooseAction(staff, deliveryAgent.name, 'Block');
  await staff.locator('ion-alert').getByRole('button', { name: 'Block', exact: true }).click();
  await row(staff, deliveryAgent.name).getByText('Blocked').waitFor();
  await agent.getByText('Your account has been blocked').waitFor();

  const next = await placeOrder(backend);
  await staff.goto('/tabs/tabs/admin-orders');
  for (const order of [assigned, next]) await card(staff, order).getByText('Select delivery agent').waitFor();
  await staff.goto(`/order-details;of=${next.orderId}`);
  await staff.locator('ion-select:visible').click();
  // The name of the blocked agent has a contrast of at least 4.5:1, and the long one is not cut off.
  const blocked = staff.getByRole('radio', { name: deliveryAgent.name });
  const darkest = async () => {
    const { channels } = await sharp(await blocked.screenshot())
      .greyscale()
      .stats();
    return channels[0]!.min;
  };
  await expect.poll(darkest).toBeLessThan(0x76);
  const name = staff.locator('.select-option-label', { hasText: newAgent.name });
  const isCutOff = name.evaluate(
    label => Reflect.get(label, 'scrollWidth') > Reflect.get(label, 'clientWidth'),
  );
  expect(await isCutOff).toBe(false);
  await name.dblclick({ delay: 100 }); // below the list is another button
  await staff.getByText('Delivery Agent has been assigned successfully').waitFor();
  await card(replacement, next).waitFor();
  await staff.getByRole('button', { name: 'Dispatched' }).click({ trial: true });
  await staff.goto('/tabs/tabs/admin-orders');
  await card(staff, assigned).getByText('Select delivery agent').waitFor();
  expect(await card(staff, next).textContent()).not.toContain('Select delivery agent');

  await staff.goto('/tabs/tabs/admin-allusers');
  await row(staff, shopper.name).click();
  await openTab(staff, 'Settings');
  await staff.getByText('This delivery agent no longer delivers').waitFor();
  await chooseOption(staff, newAgent.name);
  await staff.getByText('This delivery agent no longer delivers').waitFor({ state: 'detached' });
  await card(replacement, await placeOrder(backend)).waitFor();
});
