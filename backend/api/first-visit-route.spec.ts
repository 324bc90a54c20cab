import { expect, it, vi } from 'vitest';
import { endpoints } from '#domain/cloud/protocol';
import type { FirstVisit } from '#domain/page/first-visit';
import { AccessControl } from '#backend/engine/access/access-control';
import { guest } from '#backend/engine/access/caller';
import { GuardedStore } from '#backend/engine/access/guarded-store';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import type { DocumentStore } from '#backend/engine/store/store';
import { currentClient, runForClient, type Client } from '#backend/lib/current-client';
import { rules } from '#backend/registry/rules';
import { FacetCache } from '#backend/services/search/facets';
import { firstVisitRoute } from './first-visit-route.ts';

it("sends a guest's view of the settings and the home page", async () => {
  const store = await openTestStore();
  const section = {
    widgetType: 'product-carousel',
    widgetID: 'w1',
    sectionName: 'Best',
    location: 'all',
  } as const;
  await store.transaction(async tx => {
    await tx.set('settings/environment', { storeName: 'Corner shop' });
    await tx.set('settings/store', { notificationMessage: 'Closed on Monday' });
    const language = { langName: '', englishName: '', isDefault: false, sortedAt: new Date() };
    for (const [code, isAdded] of Object.entries({ en: true, hi: false }))
      await tx.set(`languages/${code}`, { ...language, code, isAdded });
    await tx.set('pages/homepage', { sections: [section, { ...section, widgetID: 'empty' }] });
    const products = { tea: { purchasePrice: 40 }, rice: { status: false } };
    for (const [id, fields] of Object.entries(products))
      await tx.set(`widgets/w1/products/${id}`, {
        sortedAt: new Date(),
        data: { prodName: id, status: true, ...fields },
      } as object);
  });

  const route = firstVisitRoute(store, new AccessControl(rules));
  const visit = async () => (await (await route.request(endpoints.firstVisit)).json()) as FirstVisit;
  const { settings, storeInfo, homePage, languages } = await visit();
  expect(languages).toEqual([{ code: 'en', isDefault: false }]);
  expect(settings).toMatchObject({ storeName: 'Corner shop' });
  expect(storeInfo).toMatchObject({ notificationMessage: 'Closed on Monday' });
  expect(homePage.sections).toEqual([
    { ...section, products: [{ id: 'tea', data: { prodName: 'tea', status: true } }] },
  ]);

  await store.transaction(tx => tx.set('settings/environment', { storeName: 'New name' }));
  expect((await visit()).settings).toMatchObject({ storeName: 'New name' });
});

it.each<[what: string, load: (store: DocumentStore) => unknown]>([
  ['the home page', store => firstVisitRoute(store, new AccessControl(rules)).request(endpoints.firstVisit)],
  ['the categories for searches', store => new FacetCache(store).all()],
])(
  "loads %s in the server's own turns, because everybody waits for the client who asks first",
  async (_, load) => {
    const store = await openTestStore();
    const query = vi.spyOn(store.database, 'query');
    const clients = new Set<Client | undefined>();
    query.mockImplementation(async () => {
      clients.add(currentClient());
      return [];
    });
    await runForClient({ account: 'attacker', isStaff: false }, () => load(store));
    expect([...clients]).toEqual([undefined]);
  },
);

it('loads the home page while guests at many addresses wait for long lists', async () => {
  const store = await openTestStore();
  const access = new AccessControl(rules);
  const { query } = store.database;
  const delay = Promise.withResolvers<void>();
  vi.spyOn(store.database, 'query').mockImplementation(async (...args) => {
    if (currentClient()) await delay.promise;
    return query.apply(store.database, args) as never;
  });
  const lists = Array.from({ length: 20 }, (_, index) =>
    runForClient({ account: `guest${index}`, isStaff: false }, () =>
      new GuardedStore(store, access, guest).list('categories', {}),
    ),
  );
  const response = await firstVisitRoute(store, access).request(endpoints.firstVisit);
  expect(response.status).toBe(200);
  delay.resolve();
  await Promise.all(lists);
});
