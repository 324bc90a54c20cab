import type { CounterName } from '#domain/analytics/analytics-counters';
import type { Product } from '#domain/product/product';
import type { AnyPath } from '#domain/cloud/document-types';
import type { DocumentStore } from '#backend/engine/store/store';
import { SEED_ACTOR } from '#backend/modules/audit/audit.triggers';
import { buildLanguageCatalog } from '#backend/modules/settings/language-catalog';
import { demoAppointments } from './appointments.ts';
import { catalogRecords } from './catalog.ts';
import { seedChats } from './chats.ts';
import { customerMessageRecords } from './customer-messages.ts';
import { seedDeliveries } from './deliveries.ts';
import { featureRecords } from './features.ts';
import { gatewayRecords } from './gateways.ts';
import { helpRecords } from './help.ts';
import { demoOrders } from './orders.ts';
import { demoPages } from './pages.ts';
import { seedPickDropOrders } from './pick-drop.ts';
import { userRecords } from './users.ts';
import { createdImagePaths, DEMO_IMAGE_LIST_PATH, DEMO_IMAGES_PATH } from './images/urls.ts';
import { demoProducts } from './products.ts';
import { promotionRecords } from './promotions.ts';
import type { Records } from './records.ts';
import { regionRecords } from './regions.ts';
import { serviceRecords, serviceRequestRecords } from './services.ts';
import { settings } from './settings.ts';
import { seedSubscriptions } from './subscriptions.ts';
import { seedVendorReport, vendorRecords } from './vendors.ts';
import { seedWallet } from './wallet.ts';

const USAGE_ALLOWANCES = { products: 1000, users: 500, sms: 2000 };

/**
 * Seeds an empty database with demo data, so that every screen has something to show. Does nothing if the database
 * is already in use. Image URLs are prefixed with `publicUrl`.
 */
export const seedDemoShop = (
  store: DocumentStore,
  { publicUrl = '', hasOrders = true }: { publicUrl?: string; hasOrders?: boolean } = {},
): Promise<void> =>
  store.transaction(async tx => {
    // eslint-disable-next-line no-restricted-syntax -- looks whether it exists
    if (await tx.read('settings/environment')) return;
    tx.actor = SEED_ACTOR;
    const { products, records } = demoProducts(tx.now);
    const all = { ...nonProductRecords(tx.now, products), ...records };
    await tx.prefetch(Object.keys(all));
    // The cashback rules follow the orders, so that past deliveries do not change the demo wallets.
    const isCashbackRule = (path: string) => path.startsWith('settings/wallet/cashbacks/');
    for (const [path, data] of Object.entries(all))
      if (!isCashbackRule(path)) await tx.set(path as AnyPath, withPublicUrl(data, publicUrl));
    await seedWallet(tx);
    // Create each order as a new one so that the usual triggers run, then apply its later history.
    for (const { path, placed, updates, vendorReport } of hasOrders ? demoOrders(tx.now, products) : []) {
      await tx.set(path, withPublicUrl(placed, publicUrl));
      await tx.merge(path, withPublicUrl(updates, publicUrl));
      if (vendorReport) await seedVendorReport(path, vendorReport, tx);
    }
    for (const [path, data] of Object.entries(all))
      if (isCashbackRule(path)) await tx.set(path as AnyPath, data);
    if (hasOrders) await seedSubscriptions(tx, products, record => withPublicUrl(record, publicUrl));
    if (hasOrders) await seedChats(tx, message => withPublicUrl(message, publicUrl));
    if (hasOrders) await seedDeliveries(tx);
    if (hasOrders) {
      for (const booking of await demoAppointments(products, tx))
        await tx.set(`appointments/demo-${booking.appointmentId}`, withPublicUrl(booking, publicUrl));
      await seedPickDropOrders(tx);
    }
    for (const [name, total] of Object.entries(USAGE_ALLOWANCES))
      await tx.merge(`analytics/${name as CounterName}`, { total });
    // Last, when all image URLs have been created.
    await tx.set(DEMO_IMAGE_LIST_PATH, { paths: [...createdImagePaths] });
  });

/** False after the demo shop has been cleared, too. */
export const hasDemoData = async (store: DocumentStore): Promise<boolean> =>
  !!(await store.read(DEMO_IMAGE_LIST_PATH));

function nonProductRecords(now: Date, products: ReadonlyMap<string, Product>): Records {
  const { vendorSections, ...ownPages } = demoPages(now, products);
  return {
    ...settings,
    ...gatewayRecords,
    ...helpRecords,
    ...buildLanguageCatalog(now, ['en', 'hi', 'ml', 'ar']),
    // Before the users and their chats exist, so that these past requests post no new chat notes.
    ...serviceRequestRecords(now),
    ...userRecords(now),
    ...customerMessageRecords(now),
    ...catalogRecords(now),
    ...ownPages.records,
    ...vendorRecords(now, vendorSections),
    ...serviceRecords(now),
    ...featureRecords(now),
    ...promotionRecords(now, products),
    ...regionRecords(now),
  };
}

function withPublicUrl<T>(value: T, publicUrl: string): T;
function withPublicUrl(value: unknown, publicUrl: string): unknown {
  if (typeof value === 'string') return value.startsWith(DEMO_IMAGES_PATH) ? publicUrl + value : value;
  if (Array.isArray(value)) return value.map((item: unknown) => withPublicUrl(item, publicUrl));
  if (value instanceof Date || typeof value !== 'object' || !value) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, withPublicUrl(item, publicUrl)]),
  );
}
