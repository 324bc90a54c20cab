import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import { demoUsers } from '#backend/demo/users';
import { goTo, signIn } from './support/actions.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';

test('staff, agent and vendor read in their lists when an order is due and which color it has', async ({
  newPage,
  backend,
}) => {
  const { administrator, deliveryAgent, vendor } = demoUsers;
  const [id, { orderId, products }] = Object.entries(await backend.list<Order>('orders')).find(
    ([, { status, products }]) =>
      status === 'Pending' && products.some(({ vendorId }) => vendorId === vendor.uid),
  )!;
  await backend.change(`orders/${id}`, {
    status: 'Confirmed',
    deliveryAgentId: deliveryAgent.uid,
    deliveryStatus: 'notStarted',
    deliveryOption: 'Express',
    instantDelivery: { selected: true, time: '2 hrs' },
    products: products.map(line => ({ ...line, vendorId: vendor.uid, color: { name: 'Orange' } })),
  });
  for (const { phoneNo } of [administrator, deliveryAgent, vendor]) {
    const page = await newPage();
    await signIn(page, backend, phoneNo.slice(3));
    await goTo(page, 'Orders');
    const card = page.locator('app-order-card', { hasText: `ORD${orderId}` });
    await expect.poll(() => card.innerText()).toMatch(/Express\s+Within 2 hrs[^]*Orange/);
  }
});
