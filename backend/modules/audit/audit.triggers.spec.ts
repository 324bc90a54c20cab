import { afterEach, expect, it, vi } from 'vitest';
import { newUser } from '#domain/user/new-user';
import { connectAs, startDemoServer } from '#backend/testing/demo-server';

const log = vi.spyOn(console, 'log');
const server = await startDemoServer();
afterEach(() => log.mockClear());

const readEntries = () =>
  log.mock.calls
    .map(parts => parts.join(' '))
    .filter(line => line.includes('[security]'))
    .map(line => line.replace(/^\d{4}-[\d-]+T[\d:.]+Z INFO \[security\] /, ''));

it('logs sign-ins, exceeded limits and changes of roles and payment settings once, without secrets', async () => {
  const admin = await connectAs('admin', server);
  await admin.write('users/demo-shopper', { role: 'deliveryAgent' });
  await admin.write('payment/razorpay/private/keys', { keySecret: 'top-secret' });
  const rolledBack = server.backend.store.transaction(async tx => {
    await tx.update('users/demo-shopper-2', { role: 'admin' });
    throw new Error('Rolled back');
  });
  await expect(rolledBack).rejects.toThrow('Rolled back');
  await Promise.allSettled(Array.from({ length: 110 }, () => admin.watch('brands', {}, () => {})));

  expect(readEntries()).toEqual([
    'signed in {"uid":"demo-administrator","role":"admin","ip":"127.0.0.1"}',
    'role changed {"uid":"demo-shopper","from":"user","to":"deliveryAgent","by":"demo-administrator"}',
    'payment settings changed {"path":"payment/razorpay/private/keys","fields":["keySecret"],"by":"demo-administrator"}',
    'limit exceeded {"request":"watch","limit":"Too many live queries","ip":"127.0.0.1","uid":"demo-administrator"}',
  ]);
});

it('logs what staff do with money, and who did it', async () => {
  const [admin, agent] = [await connectAs('admin', server), await connectAs('deliveryAgent', server)];
  const orders = await server.backend.store.list('orders');
  const {
    id,
    orderId,
    userId: uid,
  } = orders.find(({ status, payment }) => status === 'Dispatched' && payment.mode === 'cash')!;
  log.mockClear();
  const call = (client: typeof admin, name: string, argument: object) =>
    client.request({ do: 'call', name, argument });

  await call(agent, 'orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  await call(agent, 'orders-changeStatus', { orderId, status: 'Delivered' });
  await call(agent, 'payments-updatePaymentComplete', { orderId });
  await call(admin, 'orders-returnOrderByAdmin', { order: { id }, refundAmount: 10.5 });
  await call(admin, 'wallet-addMoneyToSingleUserWallet', { uid, amount: 40, type: 'wallet' });
  await call(admin, 'wallet-chargeUser', { uid, amount: 5, message: 'Deposit' });
  const by = (name: string) => `"by":"${name}"}`;
  expect(readEntries()).toEqual([
    `order money changed {"order":${orderId},"unavailablePrice":660,${by('demo-agent')}`,
    `order money changed {"order":${orderId},"paid.other":812,"isPaid":true,${by('demo-agent')}`,
    `wallet credited {"uid":"${uid}","amount":20,${by('demo-agent')}`, // cashback
    `wallet credited {"uid":"${uid}","amount":10.5,${by('demo-administrator')}`,
    `order money changed {"order":${orderId},"returnedPrice":10.5,"returned.other":10.5,"refunded.onReturn":10.5,${by('demo-administrator')}`,
    `wallet credited {"uid":"${uid}","amount":40,${by('demo-administrator')}`,
    `wallet charged {"uid":"${uid}","amount":5,${by('demo-administrator')}`,
  ]);
});

it('does not log money that customers get without staff', async () => {
  const phoneNo = '+911234509876';
  const { client, user } = await server.signIn(phoneNo);
  const record = newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date());
  await client.write(`users/${user.uid}`, record);
  const { wallet } = (await server.backend.store.read(`users/${user.uid}`))!;
  expect(wallet.balance).toBe(50); // the gift for a new account
  expect(readEntries()).toEqual([expect.stringContaining('signed in')]);
});
