import { expect, it } from 'vitest';
import type { Query } from '#domain/cloud/query';
import type { AnyPath } from '#domain/cloud/document-types';
import { fieldOp } from '#domain/cloud/values';
import { onWrite } from './trigger.ts';
import { openTestStore } from '../testing/open-test-store.ts';
import type { Transaction } from './transaction.ts';

const noon = new Date('2026-12-26T12:00:00Z');
const loneSurrogate = '\ud83d';

const store = await openTestStore([
  onWrite('orders/{id}', async ({ before, after, path }, tx) => {
    if (before || !after) return;
    await tx.update(path, { orderId: await tx.nextCounter('orders') });
    await tx.merge('analytics/orders', { count: fieldOp.increment(1) });
  }),
  onWrite('products/{id}/options/{option}', async ({ after, ids: [id, option] }, tx) => {
    await tx.merge(`products/${id}` as AnyPath, {
      options: { [option!]: after?.prodName ?? fieldOp.delete },
    });
  }),
  onWrite('endless/{id}', async ({ path }, tx) => tx.merge(path, { count: fieldOp.increment(1) })),
  onWrite('guarded/{id}', async () => {
    throw new Error('rejected by a trigger');
  }),
]);

const write = (work: (tx: Transaction) => Promise<unknown>) =>
  store.transaction(async tx => void (await work(tx)));

it.each<
  [
    what: string,
    before: object | undefined,
    work: (tx: Transaction, path: AnyPath) => Promise<unknown>,
    after: object,
  ]
>([
  ['set replaces the document', { a: 1 }, (tx, path) => tx.set(path, { b: 2 }), { b: 2 }],
  [
    'merge keeps other fields, at any depth',
    { a: { b: 1, c: 1 } },
    (tx, path) => tx.merge(path, { a: { c: 2 } }),
    { a: { b: 1, c: 2 } },
  ],
  [
    'merge creates a missing document',
    undefined,
    (tx, path) => tx.merge(path, { a: { b: 1 } }),
    { a: { b: 1 } },
  ],
  ['merge can clear an object', { a: { b: 1 } }, (tx, path) => tx.merge(path, { a: {} }), { a: {} }],
  [
    'update sets nested fields by dotted path',
    { a: { b: 1 } },
    (tx, path) => tx.update(path, { 'a.c': 2, 'd.e': 3 }),
    { a: { b: 1, c: 2 }, d: { e: 3 } },
  ],
  [
    'update replaces a nested object',
    { a: { b: 1 } },
    (tx, path) => tx.update(path, { a: { c: 2 } }),
    { a: { c: 2 } },
  ],
  [
    'increment treats a missing field as zero',
    { a: 1 },
    (tx, path) => tx.merge(path, { a: fieldOp.increment(2), b: fieldOp.increment(-1) }),
    { a: 3, b: -1 },
  ],
  [
    'arrayUnion adds no duplicates',
    { a: [1, { at: noon }] },
    (tx, path) => tx.merge(path, { a: fieldOp.arrayUnion({ at: noon }, 1, 2) }),
    { a: [1, { at: noon }, 2] },
  ],
  [
    'arrayRemove removes every occurrence',
    { a: [1, noon, 1] },
    (tx, path) => tx.merge(path, { a: fieldOp.arrayRemove(1), b: fieldOp.arrayRemove(1) }),
    { a: [noon], b: [] },
  ],
  [
    'editRows keeps the other rows',
    { a: [{ id: 1, b: 1, c: 2 }, { id: 2 }] },
    (tx, path) =>
      tx.merge(path, {
        a: fieldOp.editRows(
          ['id'],
          [
            [
              { id: 1, b: 1, c: 1 },
              { id: 1, b: 3, c: 1 },
            ],
          ],
        ),
      }),
    { a: [{ id: 1, b: 3, c: 2 }, { id: 2 }] },
  ],
  [
    'delete removes fields',
    { a: 1, b: { c: 1, d: 1 } },
    (tx, path) => tx.update(path, { a: fieldOp.delete, 'b.c': fieldOp.delete }),
    { b: { d: 1 } },
  ],
  [
    'NUL and lone surrogates are replaced',
    {},
    (tx, path) => tx.set(path, { a: `x\0${loneSurrogate}`, b: '\\u0000' }),
    { a: 'x\ufffd\ufffd', b: '\\u0000' },
  ],
])('%s', async (_, before, work, after) => {
  const path: AnyPath = `samples/${crypto.randomUUID()}`;
  if (before) await write(tx => tx.set(path, before));
  await write(tx => work(tx, path));
  expect(await store.read(path)).toEqual({ ...after, id: path.split('/')[1] });
});

it('assigns strictly increasing server timestamps', async () => {
  for (const id of ['1', '2']) await write(tx => tx.set(`timestamps/${id}`, { at: fieldOp.now }));
  const [first, second] = await store.list('timestamps');
  expect(second!.at.getTime()).toBeGreaterThan(first!.at.getTime());
  expect(Date.now() - first!.at.getTime()).toBeLessThan(10_000);
});

it.each<[string, (tx: Transaction) => Promise<unknown>, string]>([
  ['an update of a missing document', tx => tx.update('samples/missing', { a: 1 }), 'not-found'],
  ['a path with a .. segment', tx => tx.set('samples/../users' as AnyPath, { a: 1 }), 'invalid'],
  ['a path without an id', tx => tx.set('samples' as AnyPath, { a: 1 }), 'invalid'],
  ['a __proto__ field', tx => tx.set('samples/1', JSON.parse('{"__proto__":{"a":1}}')), 'invalid'],
  ['an unknown field operation', tx => tx.set('samples/1', { a: { $run: 'x' } }), 'invalid'],
  [
    'malformed row edits',
    tx => tx.set('samples/1', { a: { $edit: { key: ['id'], edits: [null] } } }),
    'invalid',
  ],
  [
    'a row edit with a __proto__ field',
    tx => tx.set('samples/1', { a: fieldOp.editRows([], [[null, JSON.parse('{"__proto__":{}}')]]) }),
    'invalid',
  ],
  ['an oversized document', tx => tx.set('samples/1', { a: 'x'.repeat(4 * 1024 * 1024) }), 'too-large'],
])('rejects %s', async (_, work, code) => {
  await expect(write(work)).rejects.toMatchObject({ code });
});

it('rolls back a failed transaction and stays usable', async () => {
  const failing = write(async tx => {
    await tx.set('samples/half', { a: 1 });
    await tx.nextCounter('halves');
    throw new Error('changed my mind');
  });
  await expect(failing).rejects.toThrow('changed my mind');
  expect(await store.read('samples/half')).toBeUndefined();
  expect(await store.transaction(tx => tx.nextCounter('halves'))).toBe(1);
});

it('waits for unawaited writes and rolls back if one fails', async () => {
  await write(async tx => void tx.set('samples/unawaited', { a: 1 }));
  expect(await store.read('samples/unawaited')).toMatchObject({ a: 1 });
  const failing = write(async tx => {
    void tx.update('samples/unawaited', { a: 2 });
    void tx.update('samples/missing', { a: 2 });
  });
  await expect(failing).rejects.toMatchObject({ code: 'not-found' });
  expect(await store.read('samples/unawaited')).toMatchObject({ a: 1 });
});

it('reads its own writes and rejects reads that bypass the transaction', async () => {
  await write(async tx => {
    await tx.set('samples/own', { a: 1 });
    expect(await tx.list('samples', { where: [['$id', '==', 'own']] })).toHaveLength(1);
    await expect(store.read('samples/own')).rejects.toThrow('Inside a transaction');
  });
});

it('runs triggers in the same transaction, with gapless counters', async () => {
  await Promise.all(Array.from({ length: 20 }, () => write(tx => tx.add('orders', { status: 'Pending' }))));
  const numbers = (await store.list('orders')).map(order => order.orderId!);
  expect(numbers.toSorted((one, other) => one - other)).toEqual(
    Array.from({ length: 20 }, (_, index) => index + 1),
  );
  expect(await store.read('analytics/orders')).toMatchObject({ count: 20 });
});

it('runs no triggers for a write that changes nothing', async () => {
  await write(tx => tx.set('orders/still', { status: 'Pending', createdAt: noon }));
  const before = await store.read('analytics/orders');
  await write(tx => tx.merge('orders/still', { status: 'Pending', createdAt: noon }));
  await write(tx => tx.delete('orders/never-there'));
  expect(await store.read('analytics/orders')).toEqual(before);
});

it('passes path ids to triggers and runs them sequentially', async () => {
  await write(tx =>
    Promise.all(
      ['s', 'm', 'l'].map(size => tx.set(`products/shirt/options/${size}`, { prodName: size.toUpperCase() })),
    ),
  );
  await write(tx => tx.delete('products/shirt/options/l'));
  expect(await store.read('products/shirt')).toEqual({ id: 'shirt', options: { s: 'S', m: 'M' } });
});

it.each([
  ['triggers recurse endlessly', 'endless/1', 'maximum depth'],
  ['a trigger throws, even if the writer catches the error', 'guarded/1', 'rejected by a trigger'],
])('rolls back when %s', async (_, path, reason) => {
  await expect(write(tx => tx.set(path as AnyPath, {}).catch(() => {}))).rejects.toThrow(reason);
  expect(await store.read(path)).toBeUndefined();
});

const people = [
  { id: 'asha', age: 31, tags: ['a', 'b'], home: { city: 'Kochi' }, since: new Date(1) },
  { id: 'ben', age: 25, tags: ['b'], home: { city: 'Pune' }, since: new Date(3) },
  { id: 'chitra', age: 31, tags: [], home: { city: 'Kochi' }, since: new Date(2) },
  { id: 'dev', age: 'unknown', tags: ['a'], since: new Date(5) },
  { id: 'esra', name: 'es😀ra', tags: ['a'] },
];

it.each<[string, Query, string]>([
  ['all, by id', {}, 'asha ben chitra dev esra'],
  ['equal', { where: [['home.city', '==', 'Kochi']] }, 'asha chitra'],
  ['equal timestamps', { where: [['since', '==', new Date(2)]] }, 'chitra'],
  ['one of', { where: [['age', 'in', [25, 'unknown']]] }, 'ben dev'],
  ['one of none', { where: [['age', 'in', []]] }, ''],
  ['one of these ids', { where: [['$id', 'in', ['dev', 'ben', 'nobody']]] }, 'ben dev'],
  ['has an item', { where: [['tags', 'has', 'a']] }, 'asha dev esra'],
  ['a range matches only its own type', { where: [['age', '>', 25]] }, 'asha chitra'],
  [
    'a prefix range includes emojis',
    {
      where: [
        ['name', '>=', 'es'],
        ['name', '<=', 'es\uf8ff'],
      ],
    },
    'esra',
  ],
  ['ordering omits documents without the field', { orderBy: ['since', 'descending'] }, 'dev ben chitra asha'],
  ['ties by id', { where: [['age', '>=', 0]], orderBy: ['age', 'descending'] }, 'chitra asha ben'],
  ['the next page', { orderBy: ['since', 'ascending'], after: [new Date(2), 'chitra'], limit: 1 }, 'ben'],
  [
    'the previous page',
    { orderBy: ['since', 'ascending'], before: [new Date(5), 'dev'], limit: 2 },
    'chitra ben',
  ],
  ['the next page by id', { after: ['chitra', 'chitra'], limit: 1 }, 'dev'],
  ['quotes in a field name', { where: [["a' or 'a'='a", '==', 1]] }, ''],
])('query: %s', async (_, query, expectedIds) => {
  await write(async tx => {
    for (const { id, ...person } of people) await tx.set(`people/${id}`, person);
  });
  expect((await store.list('people', query)).map(({ id }) => id).join(' ')).toBe(expectedIds);
});
