import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { asyncComputed } from './async-computed.ts';

it.each([0, '', false])('keeps a loaded %j apart from what has not loaded yet', async loaded => {
  const result = TestBed.runInInjectionContext(() => asyncComputed(async () => loaded));
  TestBed.tick();
  expect(result()).toBeUndefined();
  await vi.waitFor(() => expect(result()).toBe(loaded));
});

it('returns the result for the latest input, even if an earlier one resolves later', async () => {
  const id = signal('slow');
  const delays = { slow: 30, quick: 1 } as Record<string, number>;
  const result = TestBed.runInInjectionContext(() =>
    asyncComputed(() => {
      const requested = id();
      return requested
        ? new Promise<string>(resolve => setTimeout(() => resolve(requested), delays[requested]))
        : undefined;
    }),
  );
  TestBed.tick();
  id.set('quick');
  TestBed.tick();
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(result()).toBe('quick');
  id.set('');
  TestBed.tick();
  expect(result()).toBeUndefined();
});
