import { fieldSql } from './field-sql.ts';
import { listIndexStatements, type ListIndex } from './list-index.ts';

/**
 * Which lists are found without looking through their whole collection. A subject with large collections adds its
 * own here; small ones, and collections under one parent, live well with the two that hold for all.
 */
export const indexes: readonly Index[] = [
  { every: 'createdAt' },
  { every: 'sortedAt' },
  // What is somebody's own, among that of everybody.
  { every: 'userId' },

  { collection: 'orders', fields: ['orderId'] },
  { collection: 'orders', fields: ['userId', 'createdAt'] },
  { collection: 'orders', fields: ['deliveryAgentId', 'createdAt'] },
  { collection: 'orders', fields: ['status', 'createdAt'] },
  { collection: 'orders', fields: ['label', 'createdAt'] },
  { collection: 'orders', fields: ['vendorId', 'createdAt'] },
  { collection: 'orders', list: 'vendorIds', orderedBy: ['createdAt'] },
  { collection: 'quotes', fields: ['uid', 'at'] },

  { collection: 'users', fields: ['role', 'lastAccessAt'] },
  { collection: 'users', fields: ['phoneNo'] },
  { collection: 'users', list: 'deviceTokens', orderedBy: [] },
  { collection: 'sessions', fields: ['uid'] },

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

type Index =
  /** Order by this field, in each collection. */
  | { every: string }
  /** Equality on the first fields, order or range by the last one. */
  | { collection: string; fields: readonly string[] }
  | ListIndex;

export const listIndexes = indexes.filter(index => 'list' in index);

export function indexStatements(index: Index): string[] {
  if ('list' in index) return listIndexStatements(index);
  if ('every' in index) {
    const field = fieldSql(index.every);
    return [
      `create index if not exists ${nameOf('every', index.every)}
         on document(collection, (${field}), id) where (${field}) is not null`,
      valuesOf(index.every),
    ];
  }
  const fields = index.fields.map(field => `(${fieldSql(field)})`);
  return [
    `create index if not exists ${nameOf(index.collection, ...index.fields)}
       on document(${fields.join(', ')}, id) where collection = '${index.collection}'`,
    ...index.fields.map(valuesOf),
  ];
}

/** The planner learns nothing about values from an index that covers only a part of the table. */
const valuesOf = (field: string) =>
  `create statistics if not exists ${nameOf('values', field)} on (${fieldSql(field)}) from document`;

const nameOf = (...words: string[]) =>
  words
    .join('_')
    .replaceAll(/[^A-Za-z]+/g, '_')
    .toLowerCase();
