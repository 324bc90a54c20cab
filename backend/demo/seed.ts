import type { Language } from '#domain/language/language';
import type { Product } from '#domain/product/product';
import type { DocumentStore } from '#backend/engine/store/store';
import { catalog } from './catalog.ts';
import { features } from './features.ts';
import { languages, offered } from './languages.ts';
import { orders } from './orders.ts';
import { pages } from './pages.ts';
import { userRecords } from './users.ts';
import { picturesAddress } from './pictures/urls.ts';
import { demoProducts } from './products.ts';
import { promotions } from './promotions.ts';
import { placeIn, type Records } from './records.ts';
import { regionRecords } from './regions.ts';
import { serviceRecords } from './services.ts';
import { settings } from './settings.ts';
import { variants } from './variants.ts';
import { vendors } from './vendors.ts';

/**
 * Fills an empty shop, so that every screen has something to show. A shop that is in use stays as it is. Where the
 * shop has a public address, its pictures are found there.
 */
export const seedDemoShop = (
  store: DocumentStore,
  { publicUrl = '', hasOrders = true }: { publicUrl?: string; hasOrders?: boolean } = {},
): Promise<void> =>
  store.transaction(async tx => {
    if (await tx.read('settings/environment')) return;
    const { products, records } = demoProducts(tx.now);
    const all = { ...everythingElse(tx.now, products), ...records };
    await tx.prefetch(Object.keys(all));
    for (const [path, data] of Object.entries(all)) await tx.set(path, withAddress(data, publicUrl));
    // The shop takes them as it takes all orders, and then time passes.
    for (const { path, placed, since } of hasOrders ? orders(tx.now, products) : []) {
      await tx.set(path, withAddress(placed, publicUrl));
      await tx.merge(path, since);
      await tx.update(`chats/${placed.userId}/messages/${placed.msgId}`, { createdAt: placed.createdAt });
    }
  });

function everythingElse(now: Date, products: ReadonlyMap<string, Product>): Records {
  const { ofVendors, ...ownPages } = pages(now, products);
  return {
    ...settings,
    ...languageRecords(now),
    ...userRecords(now),
    ...catalog(now),
    ...variants(now),
    ...ownPages.records,
    ...vendors(now, ofVendors),
    ...serviceRecords(now),
    ...features(now),
    ...promotions(now, products),
    ...regionRecords(now),
  };
}

const languageRecords = (now: Date): Records =>
  Object.fromEntries(
    languages.map(([code, langName, englishName], index): [string, Language] => [
      `languages/${code}`,
      {
        code,
        langName,
        englishName,
        isAdded: offered.includes(code),
        isDefault: code === 'en',
        sortedAt: placeIn(now, -index),
      },
    ]),
  );

function withAddress<T>(value: T, publicUrl: string): T;
function withAddress(value: unknown, publicUrl: string): unknown {
  if (typeof value === 'string') return value.startsWith(picturesAddress) ? publicUrl + value : value;
  if (Array.isArray(value)) return value.map(item => withAddress(item, publicUrl));
  if (value instanceof Date || typeof value !== 'object' || !value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, withAddress(item, publicUrl)]));
}
