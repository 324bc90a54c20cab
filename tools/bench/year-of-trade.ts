import { toWire } from '#domain/cloud/values';
import { demoUsers } from '#backend/demo/users';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';

const CUSTOMERS = 12_000;
const ORDERS = 60_000;
const BATCH_SIZE = 20_000;
const YEAR_MS = 365 * 24 * 60 * 60_000;

const { deliveryAgent, shopper, shopperWithLongName, vendor } = demoUsers;

interface Copies {
  /** The document to copy: a path of the demo shop, or its fields. */
  of: string | object;
  count: number;
  /** The copies' collection and their changed fields, as SQL expressions of the copy's number `n`, the newest first. */
  collection: string;
  id?: string;
  fields?: Record<string, string>;
}

/** The first customer has a thousandth of all orders, messages and the like. The others share them evenly. */
const customer = `case when n % 1000 = 0 then '${shopper.uid}' else 'customer-' || n % ${CUSTOMERS} end`;
const ofCustomer = (subcollection: string) => `'users/' || ${customer} || '/${subcollection}'`;
const text = (value: string) => `to_jsonb(${value})`;
/** Spreads the copies over the last year. */
const time = (count: number) =>
  `jsonb_build_object('$time', $2::bigint - n::bigint * ${Math.floor(YEAR_MS / count)})`;

/** The number of the newest order. */
const NEWEST_ORDER = 1000;
/** The numbers of the orders that are on their way today. */
export const dispatchedOrders = Array.from({ length: 20 }, (_, index) => NEWEST_ORDER + 140 + index);

/** Today's orders are open, and a few old ones that nobody has closed. */
const orderStatus = `case
  when n < 60 then 'Pending' when n < 140 then 'Confirmed' when n < 160 or n % 2000 = 7 then 'Dispatched'
  when n % 25 = 1 then 'Cancelled' when n % 100 = 2 then 'Rejected' when n % 100 = 3 then 'Returned'
  else 'Delivered' end`;

const copies: readonly Copies[] = [
  {
    of: 'orders/demo-order-1',
    count: ORDERS,
    collection: `'orders'`,
    fields: {
      orderId: `n + ${NEWEST_ORDER}`,
      userId: text(customer),
      status: text(orderStatus),
      createdAt: time(ORDERS),
      // The shop has one agent, and one who has just begun.
      deliveryAgentId: text(
        `case when n < 2000 and n % 40 = 0 then 'new-agent' else '${deliveryAgent.uid}' end`,
      ),
      vendorIds: `case n % 5 when 0 then '["${vendor.uid}"]'::jsonb else '[]' end`,
      label: text(`'label-' || n % 10`),
    },
  },
  {
    of: `features/multiVendor/vendors/${vendor.uid}/orders/demo-order-1`,
    count: ORDERS / 5,
    collection: `'features/multiVendor/vendors/${vendor.uid}/orders'`,
    id: `'copy-' || n * 5`,
    fields: { order: `jsonb_build_object('createdAt', ${time(ORDERS / 5)})` },
  },
  {
    of: `users/${shopper.uid}`,
    count: CUSTOMERS,
    collection: `'users'`,
    id: `'customer-' || n`,
    fields: {
      name: text(`'Customer ' || n`),
      lowercaseName: text(`'customer ' || n`),
      phoneNo: text(`'+9190' || lpad(n::text, 8, '0')`),
      lastAccessAt: time(CUSTOMERS),
    },
  },
  { of: { displayName: '', email: '' }, count: CUSTOMERS, collection: `'accounts'`, id: `'customer-' || n` },
  { of: {}, count: CUSTOMERS, collection: `'signInWays'`, fields: { uid: text(`'customer-' || n`) } },
  {
    of: { appVersion: '1.0.0', device: { platform: 'android', model: 'Phone' } },
    count: CUSTOMERS,
    collection: `'userMetaData'`,
    id: `'customer-' || n`,
  },
  {
    of: {},
    count: 4 * CUSTOMERS,
    collection: `'sessions'`,
    fields: { uid: text(customer), usedAt: time(4 * CUSTOMERS) },
  },
  {
    of: `chats/${shopper.uid}`,
    count: CUSTOMERS,
    collection: `'chats'`,
    id: `'customer-' || n`,
    fields: { lastMessageAt: time(CUSTOMERS) },
  },
  {
    of: { message: 'Your order has been delivered', type: 'text', userId: shopper.uid, by: 'admin' },
    count: 4 * ORDERS,
    collection: `'chats/' || ${customer} || '/messages'`,
    fields: { createdAt: time(4 * ORDERS) },
  },
  {
    of: `users/${shopper.uid}/addresses/12-princess-street`,
    count: 1.5 * CUSTOMERS,
    collection: ofCustomer('addresses'),
    fields: { createdAt: time(1.5 * CUSTOMERS) },
  },
  {
    of: { type: 'credit', amount: 20, message: 'Cashback for your order' },
    count: ORDERS,
    collection: ofCustomer('walletTransactions'),
    fields: { createdAt: time(ORDERS) },
  },
  {
    of: { source: 'android' },
    count: 5 * ORDERS,
    collection: ofCustomer('analytics/products/data'),
    fields: { lastAccessAt: time(5 * ORDERS) },
  },
  {
    of: { value: 'rice', source: 'android' },
    count: 2 * ORDERS,
    collection: ofCustomer('analytics/search/data'),
    fields: { searchedAt: time(2 * ORDERS) },
  },
  {
    of: { rating: 4, review: 'Good', status: 'approved', userName: 'Customer' },
    count: ORDERS / 3,
    collection: `'products/p' || case when n % 20 = 0 then 0 else n % 5000 end || '/ratings'`,
    fields: { createdAt: time(ORDERS / 3) },
  },
  {
    of: { gateway: 'razorpay', status: 'settled', amount: 500 },
    count: ORDERS / 2,
    collection: `'paymentAttempts'`,
    fields: { userId: text(customer), createdAt: time(ORDERS / 2) },
  },
  ...[
    { of: 'appointments/demo-1', sortedBy: 'createdAt' },
    { of: 'contactUs/office-order', sortedBy: 'createdAt' },
    { of: 'features/pickDrop/orders/demo-delivered', sortedBy: 'createdAt' },
    { of: 'feedbacks/evening-slot', sortedBy: 'createdAt' },
    { of: `priceRequests/${shopperWithLongName.uid}`, sortedBy: 'createdOn' },
    { of: 'serviceRequests/paper', sortedBy: 'responseAt' },
    { of: 'subscriptions/demo-subscription-1', sortedBy: 'createdAt' },
  ].map(({ of, sortedBy }) => ({
    of,
    count: CUSTOMERS / 6,
    collection: `'${of.slice(0, of.lastIndexOf('/'))}'`,
    fields: { userId: text(customer), [sortedBy]: time(CUSTOMERS / 6) },
  })),
];

/**
 * Adds a year of a busy shop's records to the demo shop: 165 orders a day, and in proportion what customers and their
 * orders leave behind.
 */
export async function seedYearOfTrade(database: Database): Promise<void> {
  await database.transaction(session =>
    withoutListTables(session, async () => {
      for (const batch of copies) await insertCopies(batch, session);
    }),
  );
  await database.query('vacuum analyze');
}

async function insertCopies(
  { of, count, collection, id = `'copy-' || n`, fields = {} }: Copies,
  session: SqlSession,
): Promise<void> {
  const template = typeof of === 'string' ? await readDocument(of, session) : JSON.stringify(toWire(of));
  const changes = Object.entries(fields).flatMap(([name, value]) => [`'${name}'`, value]);
  for (let first = 0; first < count; first += BATCH_SIZE)
    await session.query(
      `insert into document
         select ${collection}, ${id}, $1::jsonb || jsonb_build_object(${changes.join(', ')}), nextval('version')
         from generate_series(${first}, ${Math.min(first + BATCH_SIZE, count) - 1}) n where $2::bigint > 0`,
      [template, Date.now()],
    );
}

async function readDocument(path: string, session: SqlSession): Promise<string> {
  const slash = path.lastIndexOf('/');
  const [found] = await session.query<{ data: string }>(
    'select data::text from document where collection = $1 and id = $2',
    [path.slice(0, slash), path.slice(slash + 1)],
  );
  if (!found) throw new Error(`The demo shop has no ${path}`);
  return found.data;
}
