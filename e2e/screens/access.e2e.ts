import { globSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { readRouteTable, type ScreenRoute } from './route-tables.ts';
import { test, type UserName } from './test-screens.ts';

const shopperRoutes = readRouteTable('shopper');
const staffRoutes = (['admin', 'delivery', 'vendor'] as const).flatMap(readRouteTable);
const pathsOf = (routes: ScreenRoute[]) => routes.map(({ path }) => path);

const publicPages =
  `about-us all-categories all-offers all-ratings buynow-pricelist-modal codepush-app-update contact
  custom-page faq home image-modal place-modal policy-modal price-slabs pricelist-modal product-details promo-popup
  region-modal search-items select-language select-policy shop shop-categories shop-filters shop-subcategories
  sidemenu states-modal tagged-items vendor-info`.split(/\s+/);

const productEditor = [
  'admin-products',
  'admin-products-options',
  'new-product',
  'colors-modal',
  'templates-modal',
];

/** What the demo manager's permissions open: chat, orders, the dashboard, the catalog and customers. Appointments need none. */
const managerPages = `admin-home admin-chat broadcast-msg admin-orders order-details edit-order return-items
  dashboard admin-categories categories add-subcategories all-brands add-brand admin-allusers admin-allusers-details add-money
  charge-user admin-appointments`.split(/\s+/);

test('the route tables list every page', () => {
  const routed = new Set([...shopperRoutes, ...staffRoutes].map(({ file }) => file));
  expect(globSync('src/app/pages/**/*.page.ts').filter(file => !routed.has(file))).toEqual([
    'src/app/pages/tabs/tabs.page.ts',
  ]);
});

test.for<[UserName, ScreenRoute[], string[]]>([
  ['guest', [...shopperRoutes, ...staffRoutes], publicPages],
  ['shopper', staffRoutes, []],
  ['manager', staffRoutes, [...managerPages, ...productEditor]],
  ['deliveryAgent', staffRoutes, [...pathsOf(readRouteTable('delivery')), 'edit-order']],
  ['vendor', staffRoutes, [...pathsOf(readRouteTable('vendor')), ...productEditor]],
])("the %s is kept out of other roles' screens", async ([user, routes, allowed], { deviceOf }) => {
  const page = await deviceOf(user);
  const admitted: string[] = [];
  for (const route of routes.filter(({ path }) => !allowed.includes(path)))
    if (await isAdmitted(page, route)) admitted.push(route.path);
  expect(admitted).toEqual([]);
  expect(
    await isAdmitted(
      page,
      shopperRoutes.find(({ path }) => path === 'about-us')!,
    ),
  ).toBe(true);
});

/** Navigates as the browser's forward button does, and waits until the page appears or the router has left its URL. */
async function isAdmitted(page: Page, { url, selector }: ScreenRoute): Promise<boolean> {
  await page.evaluate(`history.pushState({}, '', '${url}'); dispatchEvent(new PopStateEvent('popstate'))`);
  const isRendered = `!!document.querySelector('${selector}')`;
  await vi.waitUntil(() => page.evaluate(`${isRendered} || location.pathname !== '${url}'`), 30_000);
  return page.evaluate<boolean>(isRendered);
}
