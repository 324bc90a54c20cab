import { Hono } from 'hono';
import type { DocumentReader } from '#domain/cloud/document-reader';
import { endpoints } from '#domain/cloud/protocol';
import { toWire } from '#domain/cloud/values';
import type { FirstVisit } from '#domain/page/first-visit';
import { PageLoader } from '#domain/page/page-loader';
import { readSettings } from '#domain/settings/read-settings';
import type { AccessControl } from '#backend/engine/access/access-control';
import { guest } from '#backend/engine/access/caller';
import { GuardedStore } from '#backend/engine/access/guarded-store';
import { toDocument } from '#backend/engine/store/serialization';
import type { DocumentStore } from '#backend/engine/store/store';
import type { HttpEnv } from '#backend/http/request';
import { sendStaticFile, StaticFile } from '#backend/http/static-files';
import { runForClient } from '#backend/lib/current-client';
import { ExpiringCache } from '#backend/lib/expiring-cache';
import { logger } from '#backend/lib/logger';

/** Many visitors share one home page. The app itself shows it for minutes before it loads it again. */
const HOME_PAGE_TTL_MS = 10_000;

/** Sends what a guest's first visit shows, read with a guest's access. */
export function firstVisitRoute(store: DocumentStore, access: AccessControl): Hono<HttpEnv> {
  const guarded = new GuardedStore(store, access, guest);
  const documents: DocumentReader = {
    read: async path => {
      const found = await guarded.read(path);
      return found && toDocument(found);
    },
    list: async (collection, query = {}) =>
      (await guarded.list(collection, query)).map(found => toDocument(found)),
  };
  const pages = new PageLoader(documents, error =>
    logger.error('A home page section failed to load:', error),
  );
  const responses = new ExpiringCache<StaticFile>(1, HOME_PAGE_TTL_MS);
  // The app keeps the settings until its next start, so it must not get old ones.
  store.events.on('committed', documents => {
    if (documents.some(({ collection }) => collection === 'settings')) responses.clear();
  });
  store.events.on('missed', () => responses.clear());
  const load = async () => {
    const [settings, storeInfo, homePage, languages] = await Promise.all([
      // eslint-disable-next-line no-restricted-syntax -- the app adds its own defaults
      documents.read('settings/environment'),
      readSettings(documents, 'settings/store'),
      pages.load('homepage', ''),
      documents.list('languages', { where: [['isAdded', '==', true]] }),
    ]);
    const visit: FirstVisit = {
      settings,
      storeInfo,
      homePage,
      languages: languages.map(({ code, isDefault }) => ({ code, isDefault })),
    };
    const text = JSON.stringify(toWire(visit));
    return new StaticFile(Buffer.from(text), '.json');
  };

  return new Hono<HttpEnv>().get(endpoints.firstVisit, async c => {
    c.header('Cache-Control', 'no-cache');
    // Everybody waits for the same response, which must not take the turn of an attacker who asks first.
    return sendStaticFile(c, await responses.get('', () => runForClient(undefined, load)));
  });
}
