import { inject, Service, type Type } from '@angular/core';
import {
  provideRouter,
  RedirectCommand,
  type PreloadingStrategy,
  type Route,
  Router,
  type Routes,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { delay, type Observable, of, switchMap } from 'rxjs';
import TabsPage from '../pages/tabs/tabs.page.ts';
import ShopCategoriesPage from '../pages/user/shop-categories/shop-categories.page.ts';
import { ErrorLog } from '../platform/log/error-log.ts';

/** By their path; each is its file's default export, and loaded when it is first needed. */
type Screens = Record<string, () => Promise<{ default: Type<unknown> }>>;

/** The pages of the tab bar, below "tabs/tabs/". A role's tab appears with its row. */
const tabPages: Screens = {
  'all-categories': () => import('../pages/user/all-categories/all-categories.page.ts'),
  // Everybody's first screen comes with the app itself.
  'shop-categories': async () => ({ default: ShopCategoriesPage }),
  'user-order-history': () => import('../pages/user/user-order-history/user-order-history.page.ts'),
};

/**
 * Every other screen; each brings its row. A path that has none leads nowhere, and the present page stays.
 * Modal pages have a row too: ModalPages opens them by their path.
 */
const screens: Screens = {
  sidemenu: () => import('../pages/sidemenu/sidemenu.page.ts'),
  home: () => import('../pages/user/home/home.page.ts'),

  'image-modal': () => import('../pages/shared/image-modal/image-modal.page.ts'),
  'all-settings': () => import('../pages/admin/all-settings/all-settings.page.ts'),
  'apply-coupons': () => import('../pages/user/apply-coupons/apply-coupons.page.ts'),
  map: () => import('../pages/user/new-address/map/map.page.ts'),
  'product-details': () => import('../pages/user/product-details/product-details.page.ts'),
  'price-slabs': () => import('../pages/user/price-slabs/price-slabs.page.ts'),
  'new-address': () => import('../pages/user/new-address/new-address.page.ts'),
  'pricelist-modal': () => import('../pages/user/pricelist-modal/pricelist-modal.page.ts'),
  'order-summary': () => import('../pages/user/order-summary/order-summary.page.ts'),
  'order-summary/:gateway': () => import('../pages/user/order-summary/order-summary.page.ts'),
  'promo-popup': () => import('../pages/user/promo-popup/promo-popup.page.ts'),
  'region-modal': () => import('../pages/user/region-modal/region-modal.page.ts'),
  profile: () => import('../pages/user/profile/profile.page.ts'),
  'search-items': () => import('../pages/user/search-items/search-items.page.ts'),
  'select-language': () => import('../pages/user/select-language/select-language.page.ts'),
  shop: () => import('../pages/user/shop/shop.page.ts'),
  'shop-filters': () => import('../pages/user/shop-filters/shop-filters.page.ts'),
  'shop-subcategories': () => import('../pages/user/shop-subcategories/shop-subcategories.page.ts'),
  'states-modal': () => import('../pages/user/states-modal/states-modal.page.ts'),
  'terms-conditions': () => import('../pages/user/terms-conditions/terms-conditions.page.ts'),
  'select-address': () => import('../pages/user/select-address/select-address.page.ts'),
  'user-addresses': () => import('../pages/user/user-addresses/user-addresses.page.ts'),
  'user-cart': () => import('../pages/user/user-cart/user-cart.page.ts'),
};

const routesTo = (screens: Screens): Routes =>
  Object.entries(screens).map(([path, loadComponent]) => ({ path, loadComponent }));

const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tabs' },
  {
    path: 'tabs',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'tabs' },
      {
        path: 'tabs',
        component: TabsPage,
        children: [{ path: '', pathMatch: 'full', redirectTo: 'shop-categories' }, ...routesTo(tabPages)],
      },
    ],
  },
  ...routesTo(screens),
];

/** Milliseconds in which the phone and its network work for the first screen alone. */
const firstScreenStands = 3000;

/** All screens are on the phone before anybody asks for them. */
@Service()
class PreloadLater implements PreloadingStrategy {
  preload(_: Route, load: () => Observable<unknown>): Observable<unknown> {
    return of(undefined).pipe(delay(firstScreenStands), switchMap(load));
  }
}

export const provideScreens = () =>
  provideRouter(
    routes,
    withPreloading(PreloadLater),
    withRouterConfig({ resolveNavigationPromiseOnError: true }),
    withNavigationErrorHandler(({ error }) => {
      inject(ErrorLog).log(error, 'app-root:navigate');
      const router = inject(Router);
      // At the start there is no page yet on which to stay.
      return router.navigated ? undefined : new RedirectCommand(router.parseUrl('tabs'));
    }),
  );
