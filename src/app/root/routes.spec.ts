import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ErrorLog } from '../platform/log/error-log.ts';
import { provideScreens } from './routes.ts';

it('stays where it is when a path has no screen', async () => {
  const log = vi.fn();
  TestBed.configureTestingModule({ providers: [provideScreens(), { provide: ErrorLog, useValue: { log } }] });
  const router = TestBed.inject(Router);
  await router.navigateByUrl('');
  expect(router.url).toBe('/tabs/tabs/shop-categories');
  expect(await router.navigateByUrl('no-such-screen')).toBe(false);
  expect(router.url).toBe('/tabs/tabs/shop-categories');
  expect(log).toHaveBeenCalledOnce();
});
