import { setImmediate } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { SteadyClock } from './steady-clock.ts';

const WEEK_MS = 7 * 24 * 60 * 60_000;
const SETTLING_MS = 100;

afterEach(() => void vi.useRealTimers());

it('does not believe a clock that is weeks ahead for a moment, but one that stays there', async () => {
  const clock = new SteadyClock(SETTLING_MS);
  const isSettled = () => Promise.race([clock.settled().then(() => true), setImmediate(false)]);
  expect(await isSettled()).toBe(true);

  const now = Date.now();
  vi.setSystemTime(now + 3 * WEEK_MS);
  const duringJump = clock.settled().then(() => Date.now());
  vi.useRealTimers();
  expect(await duringJump).toBeLessThan(now + WEEK_MS);

  const jumpedAt = performance.now();
  vi.setSystemTime(now + 3 * WEEK_MS);
  await clock.settled();
  expect(performance.now() - jumpedAt).toBeGreaterThan(SETTLING_MS / 2);
  expect(await isSettled()).toBe(true);
});
