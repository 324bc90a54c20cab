import { inject, Injector, Service, type Type } from '@angular/core';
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
import { delay, EMPTY, type Observable, of, switchMap } from 'rxjs';
import TabsPage from '#app/pages/tabs/tabs.page';
import ShopCategoriesPage from '#app/pages/user/shop-categories/shop-categories.page';
import { ErrorLog } from '#app/platform/log/error-log';
import { CurrentUser } from '#app/services/user/current-user';
import type { StaffAccess } from './staff.ts';

/** By their path; each is its file's default export, and loaded when it is first needed. */
type Screens = Record<string, PageLoader | Route>;
type PageLoader = () => Promise<{ default: Type<unknown> }>;

/** Builds the route of a screen for administrators and the users that `access` names. Customers never preload it. */
const staff = (loadComponent: PageLoader, access: StaffAccess = {}): Route => ({
  loadComponent,
  data: { staff: true },
  canActivate: [
    async () => {
      const injector = inject(Injector);
      const { StaffGuard } = await import('./staff.ts');
      return injector.get(StaffGuard).canActivate(access);
    },
  ],
});

/** The pages of the tab bar, below "tabs/tabs/". A role's tab appears with its row. */
const tabPages: Screens = {
  'all-categories': () => import('#app/pages/user/all-categories/all-categories.page'),
  // Everybody's first screen comes with the app itself.
  'shop-categories': async () => ({ default: ShopCategoriesPage }),
  'user-order-history': () => import('#app/pages/user/user-order-history/user-order-history.page'),
};

/**
 * Every other screen; each brings its row. A path that has none leads nowhere, and the present page stays.
 * Modal pages have a row too: ModalPages opens them by their path.
 */
const screens: Screens = {
  sidemenu: () => import('#app/pages/sidemenu/sidemenu.page'),
  home: () => import('#app/pages/user/home/home.page'),

  'image-modal': () => import('#app/pages/user/image-modal/image-modal.page'),
  'apply-coupons': () => import('#app/pages/user/apply-coupons/apply-coupons.page'),
  map: () => import('#app/pages/user/new-address/map/map.page'),
  'product-details': () => import('#app/pages/user/product-details/product-details.page'),
  'price-slabs': () => import('#app/pages/user/price-slabs/price-slabs.page'),
  'new-address': () => import('#app/pages/user/new-address/new-address.page'),
  'pricelist-modal': () => import('#app/pages/user/pricelist-modal/pricelist-modal.page'),
  'order-summary': () => import('#app/pages/user/order-summary/order-summary.page'),
  'order-summary/:gateway': () => import('#app/pages/user/order-summary/order-summary.page'),
  'promo-popup': () => import('#app/pages/user/promo-popup/promo-popup.page'),
  'region-modal': () => import('#app/pages/user/region-modal/region-modal.page'),
  profile: () => import('#app/pages/user/profile/profile.page'),
  'search-items': () => import('#app/pages/user/search-items/search-items.page'),
  'select-language': () => import('#app/pages/user/select-language/select-language.page'),
  shop: () => import('#app/pages/user/shop/shop.page'),
  'shop-filters': () => import('#app/pages/user/shop-filters/shop-filters.page'),
  'shop-subcategories': () => import('#app/pages/user/shop/shop-subcategories/shop-subcategories.page'),
  'states-modal': () => import('#app/pages/user/states-modal/states-modal.page'),
  'terms-conditions': () => import('#app/pages/user/terms-conditions/terms-conditions.page'),
  'select-address': () => import('#app/pages/user/select-address/select-address.page'),
  'user-addresses': () => import('#app/pages/user/user-addresses/user-addresses.page'),
  'user-cart': () => import('#app/pages/user/user-cart/user-cart.page'),

  'add-brand': staff(() => import('#app/pages/admin/admin-brands/add-brand/add-brand.page'), {
    permission: 'all-brands',
  }),
  'all-brands': staff(() => import('#app/pages/admin/admin-brands/all-brands/all-brands.page'), {
    permission: 'all-brands',
  }),
  'all-settings': staff(() => import('#app/pages/admin/all-settings/all-settings.page')),
  'delivery-settings': staff(() => import('#app/pages/admin/delivery-settings/delivery-settings.page')),
};

const routesTo = (screens: Screens): Routes =>
  Object.entries(screens).map(([path, row]) => ({
    path,
    ...(typeof row === 'function' ? { loadComponent: row } : row),
  }));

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

/** Preloads screens shortly after startup. Staff screens are preloaded for staff only. */
@Service()
class PreloadLater implements PreloadingStrategy {
  private readonly user = inject(CurrentUser);

  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    const isNeeded = () => !route.data?.['staff'] || !['', 'user'].includes(this.user.role);
    return of(undefined).pipe(
      delay(firstScreenStands),
      switchMap(() => (isNeeded() ? load() : EMPTY)),
    );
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
