import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ErrorLog } from '#app/platform/log/error-log';
import { provideScreens } from './routes.ts';

const log = vi.fn();

async function startAt(path: string) {
  TestBed.configureTestingModule({ providers: [provideScreens(), { provide: ErrorLog, useValue: { log } }] });
  TestBed.inject(Location).go(path);
  const router = TestBed.inject(Router);
  router.initialNavigation();
  await vi.waitFor(() => expect(router.navigated).toBe(true));
  return router;
}

it.each([
  ['', '/tabs/tabs/shop-categories'],
  ['tabs/tabs', '/tabs/tabs/shop-categories'],
  ['states-modal', '/states-modal'],
  ['no-such-screen', '/tabs/tabs/shop-categories'],
])('starts at "%s" with %s', async (path, screen) => expect((await startAt(path)).url).toBe(screen));

it('stays where it is when a path has no screen', async () => {
  const router = await startAt('profile');
  log.mockClear();
  expect(await router.navigateByUrl('no-such-screen')).toBe(false);
  expect(router.url).toBe('/profile');
  expect(log).toHaveBeenCalledOnce();
});
