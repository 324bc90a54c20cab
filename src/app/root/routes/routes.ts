import { inject } from '@angular/core';
import {
  provideRouter,
  Router,
  type Routes,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import TabsPage from '#app/pages/tabs/tabs.page';
import { importModule } from '#app/platform/import-module';
import { ErrorLog } from '#app/platform/log/error-log';
import { PageFailureToast } from '#app/platform/navigation/page-failure-toast';
import { ReplacedBuild } from '#app/platform/navigation/replaced-build';
import { adminPages, adminTabs } from './admin.routes.ts';
import { deliveryPages, deliveryTabs } from './delivery.routes.ts';
import { FirstPageFailure } from './first-page-failure.ts';
import { RolePreloader } from './role-preloader.ts';
import type { RouteTable } from './route-table.ts';
import { shopperPages, shopperTabs } from './shopper.routes.ts';
import { vendorPages, vendorTabs } from './vendor.routes.ts';

const toRoutes = (...tables: RouteTable[]): Routes =>
  tables
    .flatMap(table => Object.entries(table))
    .map(([path, row]) => ({
      path,
      ...(typeof row === 'function' ? { loadComponent: () => importModule(row) } : row),
    }));

/** The pages of the tab bar, below "tabs/tabs/". */
const tabRoutes = toRoutes(shopperTabs, adminTabs, deliveryTabs, vendorTabs);

const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tabs' },
  {
    path: 'tabs',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'tabs' },
      {
        path: 'tabs',
        component: TabsPage,
        children: [{ path: '', pathMatch: 'full', redirectTo: 'shop-categories' }, ...tabRoutes],
      },
    ],
  },
  ...toRoutes(shopperPages, adminPages, deliveryPages, vendorPages),
];

/** Configures the router. Navigating to an unknown path logs an error and stays on the current page. */
export const provideRoutes = () =>
  provideRouter(
    routes,
    withPreloading(RolePreloader),
    withRouterConfig({ resolveNavigationPromiseOnError: true }),
    withNavigationErrorHandler(failure => {
      inject(ErrorLog).log(failure.error, 'app-root:navigate');
      const router = inject(Router);
      const state = router.currentNavigation()?.extras.state;
      // At start-up there is no current page to stay on.
      const redirect = router.navigated ? undefined : inject(FirstPageFailure).handle(failure);
      if (!router.navigated && !redirect) return undefined;
      const toast = inject(PageFailureToast);
      // Without a target, no route has this path.
      if (failure.target) void toast.show(() => router.navigateByUrl(failure.url, { state }));
      else void toast.showUnknownPage();
      if (!redirect)
        void inject(ReplacedBuild)
          .reloadIfNeeded(failure.error, failure.url, state)
          .then(canOpen => canOpen && router.navigateByUrl(failure.url, { state }));
      return redirect;
    }),
  );
