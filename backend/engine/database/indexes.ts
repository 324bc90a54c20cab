import { fieldSql } from './field-sql.ts';
import { listIndexStatements, type ListIndex } from './list-index.ts';

/**
 * Indexes for queries that must not scan a whole collection. Add entries here for large collections; for small ones
 * and subcollections, the `every` indexes are enough.
 */
export const indexes: readonly Index[] = [
  { every: 'createdAt' },
  { every: 'sortedAt' },
  // Finds one user's documents in a shared collection.
  { every: 'userId' },
  // Sorts each vendor's orders.
  { every: 'order.createdAt' },

  { collection: 'orders', fields: ['orderId'] },
  { collection: 'orders', fields: ['userId', 'createdAt'] },
  // Counts how often a customer has used a coupon.
  { collection: 'orders', fields: ['userId', 'ledger.coupon'] },
  { collection: 'orders', fields: ['deliveryAgentId', 'createdAt'] },
  // Finds an agent's few open orders among many closed ones.
  { collection: 'orders', fields: ['deliveryAgentId', 'status'] },
  { collection: 'orders', fields: ['status', 'createdAt'] },
  { collection: 'orders', fields: ['label', 'createdAt'] },
  { collection: 'orders', fields: ['vendorId', 'createdAt'] },
  { collection: 'orders', list: 'vendorIds', orderedBy: ['createdAt'] },
  { collection: 'quotes', fields: ['at'] },

  { collection: 'appointments', fields: ['user.id', 'createdAt'] },
  { collection: 'appointments', fields: ['item.id', 'schedule.date'] },
  { collection: 'appointments', fields: ['vendor.id', 'schedule.date'] },
  { collection: 'features/pickDrop/orders', fields: ['user.id', 'createdAt'] },
  { collection: 'features/pickDrop/orders', fields: ['delivery.agentId', 'createdAt'] },
  { collection: 'features/pickDrop/orders', fields: ['status'] },

  { collection: 'chats', fields: ['lastMessageAt'] },

  { collection: 'users', fields: ['role', 'lastAccessAt'] },
  { collection: 'users', fields: ['role', 'lowercaseName'] },
  { collection: 'users', fields: ['role', 'phoneNo'] },
  { collection: 'users', fields: ['phoneNo'] },
  { collection: 'users', list: 'deviceTokens', orderedBy: [] },
  { collection: 'priceRequests', fields: ['createdOn'] },
  { collection: 'serviceRequests', fields: ['status', 'responseAt'] },
  { collection: 'sessions', fields: ['uid'] },
  { collection: 'sessions', fields: ['usedAt'] },
  { collection: 'signInWays', fields: ['uid'] },

  { collection: 'products', fields: ['discountedPrice'] },
  { collection: 'products', fields: ['discount'] },
  { collection: 'products', fields: ['nameToSearch'] },
  { collection: 'products', fields: ['productQty', 'sortedAt'] },
  { collection: 'products', fields: ['vendorId', 'sortedAt'] },
  {
    collection: 'products',
    list: 'categories',
    orderedBy: ['sortedAt', 'discountedPrice', 'discount', 'nameToSearch'],
  },
  {
    collection: 'products',
    list: 'brands',
    orderedBy: ['sortedAt', 'discountedPrice', 'discount', 'nameToSearch'],
  },
];

/**
 * Fields with few different values, by which long lists are filtered. The planner multiplies the share of a collection with
 * that of a value, and so expects a fraction of a shop's closed orders and sorts them all. It needs to know how many
 * documents of a collection have the same values in these fields. Statistics on fields that lists filter by together
 * also serve lists that filter by one of them.
 */
const commonValues: readonly (readonly string[])[] = [
  ['status'],
  ['deliveryAgentId', 'status'],
  ['delivery.agentId', 'status'],
  ['label'],
  ['role'],
  ['vendorId'],
  ['productQty'],
];

type Index =
  /** Indexes this field in every collection. */
  | { every: string }
  /** Composite index: equality on the leading fields, order or range on the last. */
  | { collection: string; fields: readonly string[] }
  | ListIndex;

export const listIndexes = indexes.filter(index => 'list' in index);

export function indexStatements(index: Index): string[] {
  if ('list' in index) return listIndexStatements(index);
  if ('every' in index) {
    const field = fieldSql(index.every);
    return [
      `create index if not exists ${toIdentifier('every', index.every)}
         on document(collection, (${field}), id) where (${field}) is not null`,
      statisticsStatement(index.every),
    ];
  }
  const fields = index.fields.map(field => `(${fieldSql(field)})`);
  return [
    `create index if not exists ${toIdentifier(index.collection, ...index.fields)}
       on document(${fields.join(', ')}, id) where collection = '${index.collection}'`,
    ...index.fields.map(statisticsStatement),
  ];
}

export const commonValueStatements = commonValues.map(
  fields =>
    `create statistics if not exists ${toIdentifier('common', ...fields)} (mcv)
       on collection, ${fields.map(field => `(${fieldSql(field)})`).join(', ')} from document`,
);

/** Creates planner statistics for a field. PostgreSQL does not use the statistics of partial indexes. */
const statisticsStatement = (field: string) =>
  `create statistics if not exists ${toIdentifier('values', field)} on (${fieldSql(field)}) from document`;

function toIdentifier(...words: string[]): string {
  return words
    .join('_')
    .replaceAll(/[^A-Za-z]+/g, '_')
    .toLowerCase();
}
