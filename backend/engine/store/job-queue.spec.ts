import { afterAll, expect, it, vi } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { defineJob } from './job.ts';
import { JobQueue } from './job-queue.ts';
import { openStore } from './open-store.ts';
import { openTestStore, testDatabase } from '../testing/open-test-store.ts';

const noon = new Date('2026-12-26T12:00:00Z');
const store = await openTestStore();
const attempts: string[] = [];

const jobs = new JobQueue(
  store,
  [
    defineJob('greet', async ({ id, at }, sender: string) => {
      attempts.push(id);
      if (id === 'unlucky' && attempts.length < 2) throw new Error('service unavailable');
      return tx => tx.merge(`greetings/${id}`, { from: sender, at, times: fieldOp.increment(1) });
    }),
  ],
  'the shop',
);
afterAll(() => jobs.stop());
await jobs.start();

it('retries a failed job and applies its effects once', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await store.transaction(tx => tx.enqueue('greet', { id: 'unlucky', at: noon }));
  const greeting = { id: 'unlucky', from: 'the shop', at: noon, times: 1 };
  await vi.waitFor(async () => expect(await store.read('greetings/unlucky')).toEqual(greeting));
  expect(attempts).toEqual(['unlucky', 'unlucky']);
  expect(log.mock.calls.join()).toContain('service unavailable');
  log.mockRestore();
});

it('tries a job that has given up again after a restart', async () => {
  await store.transaction(tx => tx.enqueue('greet', { id: 'repaired' }, new Date(Date.now() + 60_000)));
  await store.database.query(
    `update job set attempts = 20, failure = 'outage', due = now() where argument->>'id' = 'repaired'`,
  );
  await jobs.stop();
  await jobs.start();
  await vi.waitFor(async () => expect(await store.read('greetings/repaired')).toBeDefined());
});

it('leaves a job that outlasts a shutdown to the next start, and reports no failure', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const closingStore = await openStore(await testDatabase(), []);
  let finish: (() => void) | undefined;
  const greet = defineJob('greet', () => new Promise<void>(resolve => (finish = resolve)));
  const queue = new JobQueue(closingStore, [greet], undefined);
  await queue.start();
  await closingStore.transaction(tx => tx.enqueue('greet', { id: 'slow' }));
  await vi.waitFor(() => expect(finish).toBeDefined());
  await queue.stop();
  await closingStore.close();
  finish!();
  await queue.stop(); // waits for the job
  expect(log).not.toHaveBeenCalled();
  log.mockRestore();
});

it('runs a job again whose last attempt was interrupted by a shutdown', async () => {
  const otherStore = await openStore(await testDatabase(), []);
  let finish: (() => void) | undefined;
  let runs = 0;
  const greet = defineJob('greet', async () => {
    if (++runs === 1) await new Promise<void>(resolve => (finish = resolve));
  });
  await otherStore.transaction(tx => tx.enqueue('greet', { id: 'interrupted' }));
  await otherStore.database.query('update job set attempts = 19');
  const queue = new JobQueue(otherStore, [greet], undefined);
  await queue.start();
  await vi.waitFor(() => expect(finish).toBeDefined());
  await queue.stop();
  await queue.start();
  await vi.waitFor(() => expect(runs).toBe(2));
  finish!();
  await queue.stop();
  await otherStore.close();
});

it('runs neither a job that is not due nor one from a rolled-back transaction', async () => {
  await store.transaction(tx => tx.enqueue('greet', { id: 'later' }, new Date(Date.now() + 60_000)));
  await store
    .transaction(async tx => {
      await tx.enqueue('greet', { id: 'never' });
      throw new Error('rolled back');
    })
    .catch(() => {});
  await store.transaction(tx => tx.enqueue('greet', { id: 'now' }));
  await vi.waitFor(() => expect(attempts).toContain('now'));
  expect(attempts).not.toContain('later');
  expect(attempts).not.toContain('never');
});

it('keeps up with twenty writers that enqueue a job in every transaction', async () => {
  const enqueueJobs = async (writer: number) => {
    for (let count = 0; count < 30; count++)
      await store.transaction(tx => tx.enqueue('greet', { id: `writer${writer}` }));
  };
  const attemptsBefore = attempts.length;
  await Promise.all(Array.from({ length: 20 }, (_, writer) => enqueueJobs(writer)));
  expect(attempts.length - attemptsBefore).toBeGreaterThan(400);
});

it('makes a new job due at once when `tx.now` is ahead of the clock', async () => {
  await Promise.all(Array.from({ length: 300 }, () => store.transaction(async () => {})));
  const [job] = await store.transaction(async tx => {
    await tx.enqueue('greet', { id: 'ahead' });
    return tx.query(`select due <= now() as "isDue" from job where argument->>'id' = 'ahead'`);
  });
  expect(job).toEqual({ isDue: true });
});
