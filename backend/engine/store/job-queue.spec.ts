import { afterAll, expect, it, vi } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { defineJob } from './job.ts';
import { JobQueue } from './job-queue.ts';
import { openTestStore } from '../testing/open-test-store.ts';

const noon = new Date('2026-12-26T12:00:00Z');
const store = await openTestStore();
const attempts: string[] = [];

const jobs = new JobQueue(
  store,
  [
    defineJob<{ id: string; at: Date }, string>('greet', async ({ id, at }, shop) => {
      attempts.push(id);
      if (id === 'unlucky' && attempts.length < 2) throw new Error('the line is busy');
      return tx => tx.merge(`greetings/${id}`, { from: shop, at, times: fieldOp.increment(1) });
    }),
  ],
  'the shop',
);
afterAll(() => jobs.stop());
await jobs.start();

it('does what a transaction left for later, again after a failure, and keeps the effects once', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await store.transaction(tx => tx.enqueue('greet', { id: 'unlucky', at: noon }));
  const greeting = { id: 'unlucky', from: 'the shop', at: noon, times: 1 };
  await vi.waitFor(async () => expect(await store.read('greetings/unlucky')).toEqual(greeting), {
    timeout: 10_000,
  });
  expect(attempts).toEqual(['unlucky', 'unlucky']);
  expect(log.mock.calls.join()).toContain('the line is busy');
  log.mockRestore();
});

it('waits for the time that was named, and forgets what was not kept', async () => {
  await store.transaction(tx => tx.enqueue('greet', { id: 'later' }, new Date(Date.now() + 60_000)));
  await store
    .transaction(async tx => {
      await tx.enqueue('greet', { id: 'never' });
      throw new Error('not kept');
    })
    .catch(() => {});
  await store.transaction(tx => tx.enqueue('greet', { id: 'now' }));
  await vi.waitFor(async () => expect(await store.list('greetings')).toHaveLength(2));
  expect(attempts.slice(2)).toEqual(['now']);
});
