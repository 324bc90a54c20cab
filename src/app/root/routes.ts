import { inject } from '@angular/core';
import {
  PreloadAllModules,
  provideRouter,
  type Routes,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { ErrorLog } from '../platform/log/error-log.ts';

/** The pages of the tab bar, below "tabs/tabs/". A role's tab appears with its row. */
const tabPages: Routes = [
  {
    path: 'shop-categories',
    loadComponent: () =>
      import('../pages/user/shop-categories/shop-categories.page.ts').then(page => page.ShopCategoriesPage),
  },
];

/**
 * Every screen of the app; each brings its row. A path that has none leads nowhere, and the present page stays.
 * Modal pages have a row too: ModalPages opens them by their path.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tabs' },
  {
    path: 'tabs',
    children: [
      { path: '', pathMatch: 'full', redirectTo: '/tabs/tabs/shop-categories' },
      {
        path: 'tabs',
        loadComponent: () => import('../pages/tabs/tabs.page.ts').then(page => page.TabsPage),
        children: tabPages,
      },
    ],
  },
  {
    path: 'sidemenu',
    loadComponent: () => import('../pages/sidemenu/sidemenu.page.ts').then(page => page.SidemenuPage),
  },
];

export const provideScreens = () =>
  provideRouter(
    routes,
    withPreloading(PreloadAllModules),
    withRouterConfig({ resolveNavigationPromiseOnError: true }),
    withNavigationErrorHandler(({ error }) => inject(ErrorLog).log(error, 'app-root:navigate')),
  );
