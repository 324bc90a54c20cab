import { TestBed } from '@angular/core/testing';
import { Router, type Routes } from '@angular/router';
import type { BannerLink } from '#domain/links/banner-link';
import { createLink, LINK_KINDS } from '#domain/links/link-kind';
import { roles } from '#domain/user/role';
import { entriesByRole, settingsScreens } from '#app/pages/sidemenu/menu-entries';
import { roleTabs } from '#app/pages/tabs/role-tabs';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { BannerLinks } from '#app/services/widgets/banner-links';
import { provideRoutes } from './routes.ts';

const collectPaths = (routes: Routes, prefix = ''): string[] =>
  routes.flatMap(({ path = '', children = [] }) => [
    `${prefix}${path}`,
    ...collectPaths(children, `${prefix}${path}/`),
  ]);

const target = { id: 'a', name: 'A' };
const pickedLinks = LINK_KINDS.filter(kind => kind !== 'none').map(kind => createLink(kind, target));
/** The types that only widgets, offers and push notifications use. */
const keywords = [
  ...[
    'subcategory',
    'page',
    'offers',
    'contactUs',
    'referEarn',
    'membership',
    'feedback',
    'cart',
    'wishlist',
  ],
  ...['adminMsg', 'userMsg', 'adminOrderMsg', 'userOrderMsg'],
  ...['deliveryMsg', 'pickDropMsg', 'feedbackMsg'],
];

it.each<BannerLink>([
  ...pickedLinks,
  { ...createLink('category', target), isSubcategories: true },
  ...['Product', 'Category', 'Brand'].map(type => ({ type, ids: ['a', 'b'] })),
  ...keywords.map(type => ({ type, ...target })),
])('%j opens an existing screen, in a language other than English', async link => {
  const navigateForward = vi.fn<(path: string) => Promise<boolean>>().mockResolvedValue(true);
  const labels = { BANNER_SETTINGS: { product: 'منتج' }, CO_CATEGORY_GRID: {} };
  TestBed.configureTestingModule({
    providers: [
      provideRoutes(),
      { provide: LabelService, useValue: { labels } },
      { provide: NavController, useValue: { navigateForward } },
    ],
  });
  const store = TestBed.inject(LocalStore);
  await Promise.all([store.set('uid', 'u1'), store.set('userRole', 'user')]);

  await TestBed.inject(BannerLinks).bannerLink({ link });
  const [path] = navigateForward.mock.lastCall!;
  expect(collectPaths(TestBed.inject(Router).config)).toContain(path);
});

it('every menu entry and tab has a route', () => {
  TestBed.configureTestingModule({ providers: [provideRoutes()] });
  const paths = collectPaths(TestBed.inject(Router).config);
  const targets = roles.flatMap(role => [
    ...[...entriesByRole[role], ...settingsScreens].map(({ route }) => route),
    ...roleTabs(role).map(({ path }) => `tabs/tabs/${path}`),
  ]);
  expect(targets.filter(path => path && !paths.includes(path))).toEqual([]);
});
