import { change } from '#domain/cloud/values';
import { job } from '../../triggers/job.ts';
import { after } from '../../triggers/trigger.ts';
import { Jobs } from '../jobs.ts';
import { openStore, type StoreSettings } from '../open-store.ts';

/*
 * A process that writes orders until it is killed, and says which ones were confirmed. Each gets a number by a trigger
 * and a receipt by a job.
 */
export async function openOrders(settings: StoreSettings) {
  const store = await openStore(settings, [
    after('orders/{id}', async ({ before, path, ids: [id] }, tx) => {
      if (before) return;
      await tx.update(path, { orderId: await tx.next('orders') });
      await tx.later('receipt', id);
    }),
  ]);
  const receipt = job<string, null>(
    'receipt',
    async id => tx => tx.merge(`receipts/${id}`, { count: change.by(1) }),
  );
  const jobs = new Jobs(store, [receipt], null);
  await jobs.start();
  return { store, jobs };
}

if (import.meta.main) {
  const { store } = await openOrders(JSON.parse(process.argv[2]!) as StoreSettings);
  const writeOrders = async () => {
    for (;;) console.log(await store.transaction(tx => tx.add('orders', { status: 'Pending' })));
  };
  await Promise.all(Array.from({ length: 4 }, writeOrders));
}
