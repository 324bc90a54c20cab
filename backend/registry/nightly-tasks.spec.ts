import { expect, it, onTestFinished, vi } from 'vitest';
import { startTestServer } from '#backend/testing/start-test-server';
import { scheduleNightlyTasks } from './nightly-tasks.ts';

const { backend } = await startTestServer();
const { store } = backend;

it.each([
  ['2026-12-31T14:20Z', 'at night in the shop, on the first of a month', [{ isFirstOfMonth: true }], 'new'],
  ['2026-12-30T14:20Z', 'on other nights', [{ isFirstOfMonth: false }], 'new'],
  ['2026-12-31T03:20Z', "at the server's night", [], 'new old'],
])('at %s, cleans up %s', async (time, _, expected, sessions) => {
  const now = new Date(time);
  const daysAgo = (days: number) => new Date(now.getTime() - days * 24 * 60 * 60_000);
  await store.transaction(async tx => {
    await tx.set('settings/environment', { timeZone: 'Pacific/Auckland' });
    await tx.set('sessions/new', { uid: 'asha', usedAt: daysAgo(179) });
    await tx.set('sessions/old', { uid: 'asha', usedAt: daysAgo(181) });
  });
  const nights: unknown[] = [];
  const listener = (night: object) => void nights.push(night);
  store.events.on('night', listener);
  vi.useFakeTimers({ now: now.getTime() - 60 * 60_000, toFake: ['Date', 'setInterval', 'clearInterval'] });
  const readTimeZone = vi.spyOn(backend, 'environment');
  const stop = scheduleNightlyTasks(backend);
  onTestFinished(() => {
    stop();
    store.events.off('night', listener);
    vi.useRealTimers().restoreAllMocks();
  });

  vi.advanceTimersByTime(60 * 60_000);
  await readTimeZone.mock.results[0]!.value;
  await vi.waitFor(() => expect(nights).toEqual(expected));
  await vi.waitFor(async () =>
    expect((await store.list('sessions')).map(({ id }) => id).join(' ')).toBe(sessions),
  );
});
