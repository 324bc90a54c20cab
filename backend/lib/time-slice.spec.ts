import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { TimeSlice } from './time-slice.ts';

afterEach(() => vi.useRealTimers());

it('keeps the thread busy for one slice at a time, however many tasks share it', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const slice = new TimeSlice();
  let runningTasks = 50;
  const runTask = async () => {
    for (let step = 0; step < 20; step++) {
      vi.advanceTimersByTime(1);
      await Promise.resolve();
      if (slice.isOver) await slice.pause();
    }
    runningTasks--;
  };
  const finished = Promise.all(Array.from({ length: runningTasks }, runTask));
  let longestTurnMs = 0;
  while (runningTasks) {
    const startedAt = performance.now();
    await nextTurn();
    longestTurnMs = Math.max(longestTurnMs, performance.now() - startedAt);
  }
  await finished;
  // Each task finishes its step, so the limit is the slice and one step of each.
  expect(longestTurnMs).toBeLessThan(60);
});
