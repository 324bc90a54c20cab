import { expect, it } from 'vitest';
import type { Query } from '#domain/cloud/query';
import { openTestStore } from '../testing/open-test-store.ts';
import { querySql } from './query-sql.ts';

const { database } = await openTestStore();

/** Adds copies of a document. `fields` is SQL that can use the copy's number `n`. */
const add = (count: number, collection: string, fields: string) =>
  database.query(
    `insert into document
       select ${collection}, n::text, jsonb_build_object('createdAt', n, ${fields}), n
       from generate_series(1, ${count}) n`,
  );

const newest = { orderBy: ['createdAt', 'descending'], limit: 100 } as const;
const isClosed = ['status', 'in', ['Delivered', 'Cancelled', 'Rejected', 'Returned']] as const;

it('finds a page of a long list without sorting the whole list, although most documents belong to other lists', async () => {
  await add(40_000, `'chats/' || n % 1000 || '/messages'`, `'text', 'Hello'`);
  await add(5000, `'orders'`, `'deliveryAgentId', 'agent', 'status', 'Delivered', 'label', n % 10`);
  await add(600, `'products'`, `'sortedAt', n * 7919 % 600, 'vendorId', ''`);
  await database.query('analyze document');
  const lists: [collection: string, query: Query][] = [
    ['orders', { where: [isClosed], ...newest }],
    ['orders', { where: [['deliveryAgentId', '==', 'agent'], isClosed], ...newest }],
    ['orders', { where: [['label', '==', 7]], ...newest }],
    ['products', { orderBy: ['sortedAt', 'descending'], limit: 50 }],
  ];
  for (const [collection, query] of lists) {
    const { sql, values } = querySql(collection, query);
    const plan = await database.query<{ 'QUERY PLAN': string }>(`explain ${sql}`, values);
    expect(plan.map(line => line['QUERY PLAN']).join('\n')).not.toContain('Sort');
  }
});
