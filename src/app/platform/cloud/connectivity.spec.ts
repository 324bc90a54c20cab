import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Connectivity } from './connectivity.ts';

it('loads what the server refused again by itself, a few times for each connection, until it has loaded', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const connectivity = TestBed.inject(Connectivity);
  const shown = signal({ hasFailed: false });
  const reload = vi.fn(() => shown.set({ hasFailed: true }));
  TestBed.runInInjectionContext(() => connectivity.retryFailed(() => shown().hasFailed, reload));
  const countReloads = () => {
    reload.mockClear();
    for (let minute = 0; minute < 10; minute++) {
      TestBed.tick();
      vi.advanceTimersByTime(60_000);
    }
    return reload.mock.calls.length;
  };
  expect(countReloads()).toBe(0);
  shown.set({ hasFailed: true });
  expect(countReloads()).toBe(3);
  connectivity.isOffline.set(true);
  expect(countReloads()).toBe(0);
  connectivity.isOffline.set(false);
  expect(countReloads()).toBe(4);

  connectivity.isOffline.set(true);
  TestBed.tick();
  reload.mockImplementation(() => shown.set({ hasFailed: false }));
  connectivity.isOffline.set(false);
  expect(countReloads()).toBe(1);
});
