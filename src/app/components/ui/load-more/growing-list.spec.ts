import { TestBed } from '@angular/core/testing';
import { NEVER, throwError } from 'rxjs';
import { GrowingList } from './growing-list.ts';

it('shows that it loads while it repeats a request that failed', async () => {
  const load = vi.fn().mockReturnValueOnce(throwError(() => new Error('failed')));
  const list = TestBed.runInInjectionContext(() => new GrowingList({ load: load.mockReturnValue(NEVER) }));
  await vi.waitFor(() => expect(list.end()).toBe('failure'));
  list.reload();
  expect(list.end()).toBe('more');
});
