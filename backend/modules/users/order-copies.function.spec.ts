import { expect, it } from 'vitest';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';

const shop = await startPaymentShop();
const [admin, stranger] = await Promise.all([shop.addCustomer(), shop.addCustomer()]);
await shop.merge(`users/${admin.uid}`, { role: 'admin' });

const orderId = 'first';

async function addCopy() {
  const customer = await shop.addCustomer();
  const paths = [`users/${customer.uid}/orders/${orderId}`, `chats/${customer.uid}/messages/mirror`] as const;
  const copy = { status: 'Pending', products: ['tea', 'rice', 'tea'].map(productId => ({ productId })) };
  await shop.set(paths[0], copy);
  await shop.set(paths[1], { ...copy, type: 'order', author: 'user', orderId, createdAt: new Date() });
  return { customer, read: () => Promise.all(paths.map(path => shop.store.read(path))) };
}

it('lets the customer cancel their own copy and staff complete it, together with its message', async () => {
  const { customer, read } = await addCopy();
  const target = { uid: customer.uid, orderId };
  await expect(stranger.call('users-cancelOrder', target)).rejects.toMatchObject({ code: 'not-found' });
  await expect(customer.call('users-completeOrder', target)).rejects.toMatchObject({ code: 'denied' });

  await customer.call('users-cancelOrder', { orderId });
  expect(await read()).toMatchObject([{ status: 'Cancelled' }, { status: 'Cancelled' }]);
  await admin.call('users-completeOrder', target);
  expect(await read()).toMatchObject([{ status: 'Completed' }, { status: 'Completed' }]);
});

it('removes every line of a product, and deletes copy and message with the last one', async () => {
  const { customer, read } = await addCopy();
  const remove = (productId: string, messageId = 'mirror') =>
    customer.call('users-deleteProductFromChatAndOrders', { orderId, messageId, productId });
  const textPath = `chats/${customer.uid}/messages/text`;
  await shop.set(textPath, { type: 'txt', author: 'admin', message: 'Hello', createdAt: new Date() });
  await remove('salt', 'text');
  expect(await shop.store.read(textPath)).toBeDefined();

  await remove('tea');
  const rest = { products: [{ productId: 'rice' }] };
  expect(await read()).toMatchObject([rest, rest]);
  await remove('rice');
  expect(await read()).toEqual([undefined, undefined]);
});
