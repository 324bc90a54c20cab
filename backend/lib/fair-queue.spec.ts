import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { runForClient } from './current-client.ts';
import { FairQueue } from './fair-queue.ts';

afterEach(() => vi.useRealTimers());

/** Records the order in which tasks run. Each of them "takes" the given time on the queue's own clock. */
function createQueue(perAccount = 1) {
  let time = 0;
  const order: string[] = [];
  const queue = new FairQueue({ concurrency: 1, perAccount, restFactor: 4, clock: () => time });
  const run = (account: string, durationMs = 1, kind = `takes ${durationMs}`, isStaff = false) =>
    runForClient({ account, isStaff }, () =>
      queue.run(kind, async () => {
        order.push(account);
        await nextTurn();
        time += durationMs;
      }),
    );
  return { run, order };
}

it('lets accounts take turns, however much one of them asks for', async () => {
  const { run, order } = createQueue();
  await Promise.all([...Array.from({ length: 50 }, () => run('busy')), run('a'), run('b'), run('a')]);
  expect(order.slice(0, 7)).toEqual(['busy', 'busy', 'a', 'b', 'busy', 'a', 'busy']);
});

it('runs the short tasks of an account first, as soon as their duration is known', async () => {
  const { run, order } = createQueue();
  const durations: number[] = [];
  const runTask = (durationMs: number) => run('office', durationMs).then(() => durations.push(durationMs));
  await Promise.all([runTask(9), runTask(1)]);
  await Promise.all([9, 9, 9, 1, 1].map(runTask));
  expect(durations.slice(2)).toEqual([9, 1, 1, 9, 9]);
  expect(order).toHaveLength(7);
});

it('makes an account pause between long tasks, but not staff, short tasks or others', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const { run, order } = createQueue();
  await run('guest', 1);
  await run('staff', 1000, 'long', true);
  await run('guest', 1000, 'long');
  order.length = 0;

  const waiting = run('guest', 1000, 'long');
  await Promise.all([run('staff', 1000, 'long', true), run('other', 1000, 'long'), run('guest', 1)]);
  expect(order).toEqual(['staff', 'guest', 'other']);
  // The rest of almost four seconds is due as soon as more than two are owed.
  await vi.advanceTimersByTimeAsync(1900);
  expect(order).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(100);
  await waiting;
  expect(order).toEqual(['staff', 'guest', 'other', 'guest']);
});
