import { inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { PreloadingStrategy, Route } from '@angular/router';
import { EMPTY, firstValueFrom, type Observable, share, switchMap, timer } from 'rxjs';
import type { Role } from '#domain/user/role';
import { CurrentUser } from '#app/services/user/current-user';
import type { StaffAccess } from '../staff.ts';
import { shoppingPath } from './shopping-path.ts';

/** Preloading waits this long, so that the first screen has the CPU and the network to itself. */
const PRELOAD_DELAY_MS = 3000;

/** Guests count as shoppers. */
const isShopper = (role: Role | '') => role === '' || role === 'user';

/** Whether a route is a staff page that the role may open. */
export function isStaffRouteOfRole(route: Route, role: Role | ''): boolean {
  const access = route.data?.['staff'] as StaffAccess | undefined;
  if (!access || isShopper(role)) return false;
  if (role === 'manager') return !!access.permission;
  return role === 'admin' || !!access.roles?.includes(role);
}

/** Shortly after start-up, preloads the shopping path for shoppers and their own pages for staff. */
@Service()
export class RolePreloader implements PreloadingStrategy {
  private readonly user = inject(CurrentUser);
  private previous: Promise<unknown> = Promise.resolve();
  /** The router asks for all pages at once after each navigation. They share a timer. */
  private readonly pause = timer(PRELOAD_DELAY_MS).pipe(share());

  constructor() {
    this.pause.pipe(takeUntilDestroyed()).subscribe(() => {
      if (isShopper(this.user.role)) for (const load of shoppingPath) void this.enqueue(load);
    });
  }

  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (!route.data?.['staff']) return EMPTY;
    return this.pause.pipe(
      switchMap(() =>
        isStaffRouteOfRole(route, this.user.role) ? this.enqueue(() => firstValueFrom(load())) : EMPTY,
      ),
    );
  }

  /**
   * Loads one page after the other. All at once, they would take every connection to the server, and a page that the user opens
   * would wait for seconds on a slow network.
   */
  private enqueue(load: () => Promise<unknown>): Promise<unknown> {
    // The router reports a failure as uncaught, and stops preloading. The user is told when opening the page.
    this.previous = this.previous.then(load).catch(() => undefined);
    return this.previous;
  }
}
