import { expect, it, vi } from 'vitest';
import { connectAs, startDemoServer } from '#backend/testing/demo-server';

const log = vi.spyOn(console, 'log');
const server = await startDemoServer();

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

  const lines = log.mock.calls.map(parts => parts.join(' ')).filter(line => line.includes('[security]'));
  expect(lines.map(line => line.replace(/^\d{4}-[\d-]+T[\d:.]+Z \[security\] /, ''))).toEqual([
    'signed in {"uid":"demo-administrator","role":"admin","ip":"127.0.0.1"}',
    'role changed {"uid":"demo-shopper","from":"user","to":"deliveryAgent","by":"demo-administrator"}',
    'payment settings changed {"path":"payment/razorpay/private/keys","fields":["keySecret"],"by":"demo-administrator"}',
    'limit exceeded {"request":"watch","limit":"Too many live queries","ip":"127.0.0.1","uid":"demo-administrator"}',
  ]);
});
