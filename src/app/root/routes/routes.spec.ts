import { Location } from '@angular/common';
import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { of, Subject, throwError } from 'rxjs';
import type { FirstVisit } from '#domain/page/first-visit';
import type { Role } from '#domain/user/role';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { NativeApp } from '#app/platform/device/native-app';
import { IonRouterOutlet, ToastController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CurrentUser } from '#app/services/user/current-user';
import { isStaffRouteOfRole, RolePreloader } from './role-preloader.ts';
import { provideRoutes } from './routes.ts';

const HOME = '/tabs/tabs/shop-categories';

async function startAt(path: string, role?: Role, languages?: FirstVisit['languages']) {
  const log = vi.fn();
  TestBed.configureTestingModule({ providers: [provideRoutes(), { provide: ErrorLog, useValue: { log } }] });
  if (languages)
    TestBed.inject(FirstVisitLoader).loaded = { homePage: { pageName: '', sections: [] }, languages };
  const openLoginModal = vi.spyOn(TestBed.inject(SignInGate), 'openLoginModal').mockResolvedValue();
  const store = TestBed.inject(LocalStore);
  if (role) await Promise.all([store.set('uid', 'u1'), store.set('userRole', role)]);
  TestBed.inject(Location).go(path);
  const router = TestBed.inject(Router);
  router.initialNavigation();
  await vi.waitFor(() => expect(router.navigated).toBe(true));
  return { router, log, openLoginModal };
}

it.each<[string, Role | undefined, string]>([
  ['', undefined, HOME],
  ['tabs/tabs', undefined, HOME],
  ['states-modal', undefined, '/states-modal'],
  ['no-such-screen', undefined, HOME],
  ['profile', 'user', '/profile'],
  ['all-brands', 'user', HOME],
  ['all-brands', 'vendor', HOME],
  ['all-brands', 'admin', '/all-brands'],
])('starting at "%s" as %s opens %s', async (path, role, url) => {
  const { router } = await startAt(path, role);
  expect(router.url).toBe(url);
});

it.each([
  ['en', [], HOME],
  ['en ar', [], '/select-language'],
  ['en ar', ['ar'], HOME],
])('a first visit to a shop in %s after choosing %j starts at %s', async (codes, [chosen], url) => {
  if (chosen) localStorage.setItem('CapacitorStorage.appLang', JSON.stringify(chosen));
  const languages = codes.split(' ').map(code => ({ code, isDefault: code === 'en' }));
  expect((await startAt('', undefined, languages)).router.url).toBe(url);
});

it.each(['profile', 'tabs/tabs/user-order-history', 'all-brands'])(
  'offers the sign-in to a guest who opens "%s"',
  async path => {
    const { router, openLoginModal } = await startAt(path);
    expect(router.url).toBe(HOME);
    await vi.waitFor(() => expect(openLoginModal).toHaveBeenCalledOnce());
  },
);

@Component({ template: '{{ product() }}' })
class BrokenPage {
  readonly product = input.required<string>();
}

@Component({ imports: [IonRouterOutlet], template: '<ion-router-outlet />' })
class AppShell {}

it.each([
  ['/broken', 0],
  [HOME, 1],
])('starts again once if "%s" fails while it is created, after %i questions', async (path, questions) => {
  const log = vi.fn();
  TestBed.configureTestingModule({ providers: [provideRoutes(), { provide: ErrorLog, useValue: { log } }] });
  const restart = vi.spyOn(TestBed.inject(NativeApp), 'restart').mockReturnValue();
  const ask = vi.spyOn(TestBed.inject(Dialogs), 'presentDialog').mockResolvedValue({});
  const router = TestBed.inject(Router);
  router.resetConfig([{ path: '**', component: BrokenPage }]);
  TestBed.createComponent(AppShell).detectChanges();
  TestBed.inject(Location).go(path);
  router.initialNavigation();
  await vi.waitFor(() => expect(restart).toHaveBeenCalledOnce());
  expect(log).toHaveBeenCalledOnce();
  expect(ask).toHaveBeenCalledTimes(questions);
});

it.each([
  ['has an unknown path', 'no-such-screen', undefined],
  ['cannot be downloaded', 'lost', [expect.anything()]],
])(
  'stays on the current page when the next one %s, and offers only what can help',
  async (_, path, buttons) => {
    const { router, log } = await startAt('states-modal');
    router.config.push({
      path: 'lost',
      loadComponent: () => Promise.reject(new TypeError('Failed to fetch')),
    });
    const createToast = vi.spyOn(TestBed.inject(ToastController), 'create');
    expect(await router.navigateByUrl(path)).toBe(false);
    expect(router.url).toBe('/states-modal');
    expect(log).toHaveBeenCalledOnce();
    await vi.waitFor(() => expect(createToast).toHaveBeenCalledOnce());
    expect(createToast.mock.lastCall![0]!.buttons).toEqual(buttons);
  },
);

it.each<[Role | '', string[]]>([
  ['', []],
  ['user', []],
  ['admin', ['all-brands', 'all-settings']],
  ['manager', ['all-brands']],
  ['deliveryAgent', []],
])('preloads only the staff routes of the role "%s"', async (role, expected) => {
  const { router } = await startAt('');
  const preloaded = router.config.filter(route => isStaffRouteOfRole(route, role)).map(({ path }) => path);
  expect(['user-cart', 'all-brands', 'all-settings'].filter(path => preloaded.includes(path))).toEqual(
    expected,
  );
});

it('ignores a page that fails to preload', async () => {
  vi.useFakeTimers();
  TestBed.inject(CurrentUser).role = 'admin';
  const load = vi.fn(() => throwError(() => new TypeError('Failed to fetch')));
  const observer = { error: vi.fn(), complete: vi.fn() };
  TestBed.inject(RolePreloader)
    .preload({ data: { staff: {} } }, load)
    .subscribe(observer);
  await vi.advanceTimersByTimeAsync(3000);
  expect(load).toHaveBeenCalledOnce();
  expect(observer.complete).toHaveBeenCalledOnce();
});

it('preloads one page after the other, so that the page that the user opens does not wait', async () => {
  vi.useFakeTimers();
  TestBed.inject(CurrentUser).role = 'admin';
  const first = new Subject<void>();
  const loads = [vi.fn(() => first), vi.fn(() => of(undefined))];
  for (const load of loads)
    TestBed.inject(RolePreloader)
      .preload({ data: { staff: {} } }, load)
      .subscribe();
  await vi.advanceTimersByTimeAsync(3000);
  const callCounts = () => loads.map(load => load.mock.calls.length);
  expect(callCounts()).toEqual([1, 0]);
  first.next();
  await vi.advanceTimersByTimeAsync(0);
  expect(callCounts()).toEqual([1, 1]);
});
