import { fieldOp } from '#domain/cloud/values';
import { defineJob } from '../store/job.ts';
import { onWrite } from '../store/trigger.ts';
import { JobQueue } from '../store/job-queue.ts';
import { openStore, type StoreOptions } from '../store/open-store.ts';

/*
 * Fixture for the crash test. Run as a script, it writes orders until it is killed and prints the id of each committed
 * one. A trigger numbers each order and a job writes its receipt.
 */
export async function openOrders(options: StoreOptions) {
  const store = await openStore(options, [
    onWrite('orders/{id}', async ({ before, path, ids: [id] }, tx) => {
      if (before) return;
      await tx.update(path, { orderId: await tx.nextCounter('orders') });
      await tx.enqueue('receipt', id!);
    }),
  ]);
  const receipt = defineJob(
    'receipt',
    async id => tx => tx.merge(`receipts/${id}`, { count: fieldOp.increment(1) }),
  );
  const jobs = new JobQueue(store, [receipt], null);
  await jobs.start();
  return { store, jobs };
}

if (import.meta.main) {
  const { store } = await openOrders(JSON.parse(process.argv[2]!) as StoreOptions);
  const writeOrders = async () => {
    for (;;) console.log(await store.transaction(tx => tx.add('orders', { status: 'Pending' })));
  };
  await Promise.all(Array.from({ length: 4 }, writeOrders));
}
