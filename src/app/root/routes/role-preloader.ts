import { inject, Service } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { delay, EMPTY, type Observable, of, switchMap } from 'rxjs';
import type { Role } from '#domain/user/role';
import { CurrentUser } from '#app/services/user/current-user';
import type { StaffAccess } from '../staff.ts';

/** Preloading waits this long, so that the first screen has the CPU and the network to itself. */
const PRELOAD_DELAY_MS = 3000;

/** Whether a route belongs to a role. Guests count as shoppers. */
export function isRouteOfRole(route: Route, role: Role | ''): boolean {
  const access = route.data?.['staff'] as StaffAccess | undefined;
  if (role === '' || role === 'user') return !access;
  if (!access) return false;
  if (role === 'manager') return !!access.permission;
  return role === 'admin' || !!access.roles?.includes(role);
}

/** Preloads the pages of the current user's role shortly after start-up. Other pages load on first use. */
@Service()
export class RolePreloader implements PreloadingStrategy {
  private readonly user = inject(CurrentUser);

  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return of(undefined).pipe(
      delay(PRELOAD_DELAY_MS),
      switchMap(() => (isRouteOfRole(route, this.user.role) ? load() : EMPTY)),
    );
  }
}
