import { inject, Injector, type Type } from '@angular/core';
import type { ActivatedRouteSnapshot, Route } from '@angular/router';
import { importModule } from '#app/platform/import-module';
import type { StaffAccess } from '../staff.ts';
import { SignInGuard } from './sign-in-guard.ts';

/** Loads a page, which is the default export of its file. */
type PageLoader<Page = unknown> = () => Promise<{ default: Type<Page> }>;

/** A route that keeps the type of its page, from which `ModalPages` knows the page's inputs. */
type PageRoute<Page> = Route & { loadComponent: PageLoader<Page> };

/** Routes by path. A bare loader is a public page. Modals are listed too: `ModalPages` opens them by path. */
export type RouteTable = Record<string, PageLoader | Route>;

/** Builds the route of a page for signed-in users of any role. A guest is offered the sign-in instead. */
export const signedIn = <Page>(loadComponent: PageLoader<Page>): PageRoute<Page> => ({
  loadComponent: () => importModule(loadComponent),
  canActivate: [() => inject(SignInGuard).canActivate()],
});

const importStaff = () => importModule(() => import('../staff.ts'));

/** Builds the route of a page for administrators and the users that `access` names. */
export const staff = <Page>(loadComponent: PageLoader<Page>, access: StaffAccess = {}): PageRoute<Page> => ({
  // Preloading runs no guards, and a preloaded page could not open offline without the code of its guard.
  loadComponent: async () => (await Promise.all([importModule(loadComponent), importStaff()]))[0],
  data: { staff: access },
  canActivate: [
    async (route: ActivatedRouteSnapshot) => {
      const injector = inject(Injector);
      const result = await injector.get(SignInGuard).canActivate();
      if (result !== true) return result;
      const { StaffGuard } = await importStaff();
      return injector.get(StaffGuard).canActivate(access, route);
    },
  ],
});
