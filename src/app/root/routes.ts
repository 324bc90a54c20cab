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
    path: 'home',
    loadComponent: () => import('../pages/user/home/home.page.ts').then(page => page.HomePage),
  },
  {
    path: 'select-language',
    loadComponent: () =>
      import('../pages/user/select-language/select-language.page.ts').then(page => page.SelectLanguagePage),
  },
  {
    path: 'terms-conditions',
    loadComponent: () =>
      import('../pages/user/terms-conditions/terms-conditions.page.ts').then(
        page => page.TermsConditionsPage,
      ),
  },
  {
    path: 'profile',
    loadComponent: () => import('../pages/user/profile/profile.page.ts').then(page => page.ProfilePage),
  },
  {
    path: 'sidemenu',
    loadComponent: () => import('../pages/sidemenu/sidemenu.page.ts').then(page => page.SidemenuPage),
  },
  {
    path: 'user-addresses',
    loadComponent: () =>
      import('../pages/user/user-addresses/user-addresses.page.ts').then(page => page.UserAddressesPage),
  },
  {
    path: 'new-address',
    loadComponent: () =>
      import('../pages/user/new-address/new-address.page.ts').then(page => page.NewAddressPage),
  },
  {
    path: 'map',
    loadComponent: () => import('../pages/user/new-address/map/map.page.ts').then(page => page.MapPage),
  },
  {
    path: 'states-modal',
    loadComponent: () =>
      import('../pages/user/states-modal/states-modal.page.ts').then(page => page.StatesModalPage),
  },
];

export const provideScreens = () =>
  provideRouter(
    routes,
    withPreloading(PreloadAllModules),
    withRouterConfig({ resolveNavigationPromiseOnError: true }),
    withNavigationErrorHandler(({ error }) => inject(ErrorLog).log(error, 'app-root:navigate')),
  );
