import { isDeepStrictEqual } from 'node:util';
import { ApiError } from '#domain/cloud/api-error';
import { orderLabels } from '#backend/demo/deliveries';
import { featureRecords } from '#backend/demo/features';
import { gatewayRecords } from '#backend/demo/gateways';
import { DEMO_IMAGE_LIST_PATH, DEMO_IMAGES_PATH } from '#backend/demo/images/urls';
import { settings } from '#backend/demo/settings';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { parsePath } from '#backend/engine/store/path';
import { findRow } from '#backend/engine/store/rows';
import { parseFields } from '#backend/engine/store/serialization';
import { rebuildSearchIndex } from '#backend/services/search/indexer';

/** Patterns of the collections that hold a shop's settings. Everything else is its content, customers and orders. */
const SETTINGS_COLLECTIONS = [
  'config',
  'features',
  'features/delivery/%',
  'languages',
  'ordersMetaData',
  'payment',
  'payment/%/private',
  'secrets',
  'settings',
  'variants',
  'variants/%/options',
];

/**
 * Settings that describe the shop itself, by the place to enter them. The demo's are made up, and its amounts are in rupees,
 * so most of them are far too high in another currency.
 */
const shopDetails = {
  app: {
    'settings/store': ['storeName', 'storePhone', 'storeAddress', 'welcomeMsg', 'inactiveMsg', 'commentMsg'],
    'settings/policies': ['terms', 'privacy'],
    'payment/info': ['gstNo', 'panNo', 'upiManual', 'minOrderAmount'],
    'features/delivery': ['deliveryPincodes', 'defaultDeliveryAmt', 'freeDeliveryAmt'],
    'settings/wallet': ['minOrderAmnt', 'maxWalletAmntPerOrder', 'newUserWalletAmnt'],
    'settings/referral': ['active', 'referrerCashback', 'friendCashback'],
    'features/membership': ['active', 'name', 'description', 'plans', 'maxDiscount', 'deliveryFreeAmount'],
  },
  commandLine: {
    'settings/environment': ['storeName', 'supportPhone'],
    'settings/store': ['whatsappNumber', 'notificationMessage', 'storeInfo', 'extraCharge'],
    'settings/contactUs': ['address', 'location', 'faq'],
    'settings/policies': ['cancel', 'refund', 'shipping'],
    'settings/app': ['appPackageName'],
    'payment/info': ['custom', 'defaultGst'],
    'features/delivery': ['estimatedTime', 'isStoreDelivery'],
    'features/pickDrop': ['active', 'costPerKm', 'deliveryByWeight', 'gst'],
    'pages/about': ['pageTitle', 'pageContent'],
  },
};

/** The fields that are still empty, by document, for each place to enter them. */
type MissingDetails = Record<keyof typeof shopDetails, Record<string, string[]>>;

const demoRecords: Readonly<Record<string, object>> = { ...settings, ...featureRecords(new Date(0)) };
/** Documents that are of no use to another shop, unless its owner has changed them. */
const demoOnlyRecords = {
  ...gatewayRecords,
  'ordersMetaData/customLabel': orderLabels,
  'features/delivery/custom/Express': settings['features/delivery/custom/Express']!,
};

/**
 * Turns the demo into an empty shop: removes its content, users and orders, and keeps its settings, except for the
 * details that were made up. Returns the details that the owner still has to enter. No server may be running.
 */
export async function clearDemo(database: Database): Promise<MissingDetails> {
  if (!(await findRow(database, parsePath(DEMO_IMAGE_LIST_PATH))))
    throw new ApiError('conflict', 'This shop has no demo data, so nothing was removed.');
  return database.transaction(async session => {
    await withoutListTables(session, async () => {
      await session.query('delete from document where not collection like any($1::text[])', [
        SETTINGS_COLLECTIONS,
      ]);
      await session.query('truncate counter, written, job');
    });
    await rebuildSearchIndex(session);

    await deleteDocument('features/multiRegion', session); // its regions are gone
    for (const [path, demo] of Object.entries(demoOnlyRecords))
      if (isDeepStrictEqual(await readFields(path, session), demo)) await deleteDocument(path, session);
    return {
      app: await clearDetails(shopDetails.app, session),
      commandLine: await clearDetails(shopDetails.commandLine, session),
    };
  });
}

/** Removes the demo's values, and returns the fields that have none. */
async function clearDetails(
  details: Record<string, readonly string[]>,
  session: SqlSession,
): Promise<Record<string, string[]>> {
  const missing: Record<string, string[]> = {};
  for (const [path, fields] of Object.entries(details)) {
    const stored = await readFields(path, session);
    const demo = (demoRecords[path] ?? {}) as Record<string, unknown>;
    const empty = fields.filter(name => !stored[name] || isDeepStrictEqual(stored[name], demo[name]));
    if (!empty.length) continue;
    missing[path] = empty;
    const { collection, id } = parsePath(path);
    await session.query(
      `update document set data = data - $3::text[], version = nextval('version') where collection = $1 and id = $2`,
      [collection, id, empty],
    );
  }
  return missing;
}

/** Returns the fields with the URLs of demo images as they were before PUBLIC_URL was put in front of them. */
async function readFields(path: string, session: SqlSession): Promise<Record<string, unknown>> {
  const row = await findRow(session, parsePath(path));
  const imageOrigin = new RegExp(`"https?://[^"/]+(?=${DEMO_IMAGES_PATH})`, 'g');
  return parseFields((row?.data ?? '{}').replaceAll(imageOrigin, '"')) as Record<string, unknown>;
}

async function deleteDocument(path: string, session: SqlSession): Promise<void> {
  const { collection, id } = parsePath(path);
  await session.query('delete from document where collection = $1 and id = $2', [collection, id]);
}
