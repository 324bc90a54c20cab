import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { asyncComputed } from './async-computed.ts';

it('answers the question as it stands, whichever answer comes last', async () => {
  const id = signal('slow');
  const wait = { slow: 30, quick: 1 } as Record<string, number>;
  const answer = TestBed.runInInjectionContext(() =>
    asyncComputed(() => {
      const asked = id();
      return asked ? new Promise<string>(tell => setTimeout(() => tell(asked), wait[asked])) : undefined;
    }),
  );
  TestBed.tick();
  id.set('quick');
  TestBed.tick();
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(answer()).toBe('quick');
  id.set('');
  TestBed.tick();
  expect(answer()).toBeUndefined();
});
