import { afterEach, expect, it, vi } from 'vitest';
import { openStore } from '#backend/engine/store/open-store';
import { openTestStore, testDatabase } from '#backend/engine/testing/open-test-store';
import { minutes } from '#backend/lib/rate-limiter';
import { deleteExpiredRateWindows, SharedRateLimiter, tryConsumeAll } from './shared-rate-limiter.ts';

const store = await openTestStore();
const restartedDatabase = await testDatabase();
afterEach(() => vi.useRealTimers());

it('admits exactly the limit of concurrent calls, separately for each key and limiter', async () => {
  const limiter = new SharedRateLimiter('calls', 3, minutes(1));
  const results = await Promise.all(Array.from({ length: 10 }, () => limiter.tryConsume(store, 'a/../b')));
  expect(results.filter(Boolean)).toHaveLength(3);
  expect(await limiter.tryConsume(store, 'other key')).toBe(true);
  expect(await new SharedRateLimiter('other', 3, minutes(1)).tryConsume(store, 'a/../b')).toBe(true);
});

it('counts weights, but not those of a rejected call or a failed transaction', async () => {
  const limiter = new SharedRateLimiter('bytes', 100, minutes(1));
  expect(await limiter.tryConsume(store, 'u1', 60)).toBe(true);
  expect(await store.transaction(tx => limiter.tryConsume(tx, 'u1', 41))).toBe(false);
  const failing = store.transaction(async tx => {
    await limiter.tryConsume(tx, 'u1', 40);
    throw new Error('Out of stock');
  });
  await expect(failing).rejects.toThrow('Out of stock');
  await expect(limiter.tryConsume(store, 'u1', -60)).rejects.toThrow('Invalid rate limit weight');
  expect(await store.transaction(tx => limiter.tryConsume(tx, 'u1', 40))).toBe(true);
  expect(await limiter.tryConsume(store, 'u1')).toBe(false);
});

it('leaves more to others the more a visitor has used, and the last units to those who have used none', async () => {
  const limiter = new SharedRateLimiter('shared', 100, minutes(1));
  const visitors = new SharedRateLimiter('visitors', Infinity, minutes(1));
  const request = async (key: string, count: number) => {
    const quotas = [
      { limiter: visitors, key },
      { limiter, key: '', visitor: { limiter: visitors, key }, reserved: 10 },
    ];
    const results = await Promise.all(Array.from({ length: count }, () => tryConsumeAll(store, quotas)));
    return results.filter(Boolean).length;
  };
  expect([await request('first', 50), await request('second', 50)]).toEqual([18, 15]);
  for (let index = 0; index < 100; index++) await request(`greedy ${index % 20}`, 5);
  expect(await limiter.countUsed(store, '')).toBeLessThan(95);
  expect(await request('newcomer', 5)).toBe(1);
});

it('keeps its counts across a restart', async () => {
  const results = [];
  for (let start = 0; start < 2; start++) {
    const restarted = await openStore(restartedDatabase, []);
    results.push(await new SharedRateLimiter('codes', 1, minutes(10)).tryConsume(restarted, 'u1'));
    await restarted.close();
  }
  expect(results).toEqual([true, false]);
});

it('starts a new window when the old one ends, and deletes only expired windows', async () => {
  const limiter = new SharedRateLimiter('windows', 1, minutes(1));
  for (const key of ['returns', 'leaves']) await limiter.tryConsume(store, key);
  vi.setSystemTime(Date.now() + minutes(2));
  expect(await limiter.tryConsume(store, 'returns')).toBe(true);
  await deleteExpiredRateWindows(store);
  expect(await store.read(limiter.pathOf('leaves'))).toBeUndefined();
  expect(await limiter.tryConsume(store, 'returns')).toBe(false);
});

it('starts a new window after the clock was ahead for a moment', async () => {
  const limiter = new SharedRateLimiter('clock', 1, minutes(1));
  const now = Date.now();
  vi.setSystemTime(now + minutes(60 * 24 * 365));
  expect(await limiter.tryConsume(store, 'u1')).toBe(true);
  vi.setSystemTime(now);
  expect(await limiter.tryConsume(store, 'u1')).toBe(true);
  expect(await limiter.tryConsume(store, 'u1')).toBe(false);
});
