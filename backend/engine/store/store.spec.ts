import { expect, it } from 'vitest';
import type { Query } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { onWrite } from './trigger.ts';
import { openTestStore } from '../testing/open-test-store.ts';
import type { Transaction } from './transaction.ts';

const noon = new Date('2026-12-26T12:00:00Z');
const half = '\ud83d';

const store = await openTestStore([
  onWrite('orders/{id}', async ({ before, after, path }, tx) => {
    if (before || !after) return;
    await tx.update(path, { orderId: await tx.nextCounter('orders') });
    await tx.merge('analytics/orders', { count: fieldOp.increment(1) });
  }),
  onWrite<{ name: string }>('products/{id}/options/{option}', async ({ after, ids: [id, option] }, tx) => {
    await tx.merge(`products/${id}`, { options: { [option!]: after?.name ?? fieldOp.delete } });
  }),
  onWrite('endless/{id}', async ({ path }, tx) => tx.merge(path, { count: fieldOp.increment(1) })),
  onWrite('guarded/{id}', async () => {
    throw new Error('refused by a trigger');
  }),
]);

const write = (work: (tx: Transaction) => Promise<unknown>) =>
  store.transaction(async tx => void (await work(tx)));

it.each<
  [
    what: string,
    before: object | undefined,
    work: (tx: Transaction, path: string) => Promise<unknown>,
    after: object,
  ]
>([
  ['set replaces', { a: 1 }, (tx, path) => tx.set(path, { b: 2 }), { b: 2 }],
  [
    'merge keeps other fields, at any depth',
    { a: { b: 1, c: 1 } },
    (tx, path) => tx.merge(path, { a: { c: 2 } }),
    { a: { b: 1, c: 2 } },
  ],
  ['merge creates', undefined, (tx, path) => tx.merge(path, { a: { b: 1 } }), { a: { b: 1 } }],
  ['merge can empty a record', { a: { b: 1 } }, (tx, path) => tx.merge(path, { a: {} }), { a: {} }],
  [
    'update reaches inner fields by dots',
    { a: { b: 1 } },
    (tx, path) => tx.update(path, { 'a.c': 2, 'd.e': 3 }),
    { a: { b: 1, c: 2 }, d: { e: 3 } },
  ],
  [
    'update replaces an inner record',
    { a: { b: 1 } },
    (tx, path) => tx.update(path, { a: { c: 2 } }),
    { a: { c: 2 } },
  ],
  [
    'numbers grow, also from nothing',
    { a: 1 },
    (tx, path) => tx.merge(path, { a: fieldOp.increment(2), b: fieldOp.increment(-1) }),
    { a: 3, b: -1 },
  ],
  [
    'lists take each item once',
    { a: [1, { at: noon }] },
    (tx, path) => tx.merge(path, { a: fieldOp.arrayUnion({ at: noon }, 1, 2) }),
    { a: [1, { at: noon }, 2] },
  ],
  [
    'lists lose items',
    { a: [1, noon, 1] },
    (tx, path) => tx.merge(path, { a: fieldOp.arrayRemove(1), b: fieldOp.arrayRemove(1) }),
    { a: [noon], b: [] },
  ],
  [
    'fields go',
    { a: 1, b: { c: 1, d: 1 } },
    (tx, path) => tx.update(path, { a: fieldOp.delete, 'b.c': fieldOp.delete }),
    { b: { d: 1 } },
  ],
  [
    'what cannot be stored is mended',
    {},
    (tx, path) => tx.set(path, { a: `x\0${half}`, b: '\\u0000' }),
    { a: 'x\ufffd\ufffd', b: '\\u0000' },
  ],
])('%s', async (_, before, work, after) => {
  const path = `samples/${crypto.randomUUID()}`;
  if (before) await write(tx => tx.set(path, before));
  await write(tx => work(tx, path));
  expect(await store.read(path)).toEqual({ ...after, id: path.split('/')[1] });
});

it('gives the moment of the write, never the same twice', async () => {
  for (const id of ['1', '2']) await write(tx => tx.set(`moments/${id}`, { at: fieldOp.now }));
  const [first, second] = await store.list<{ at: Date }>('moments');
  expect(second!.at.getTime()).toBeGreaterThan(first!.at.getTime());
  expect(Date.now() - first!.at.getTime()).toBeLessThan(10_000);
});

it.each<[string, (tx: Transaction) => Promise<unknown>, string]>([
  ['an update of a missing document', tx => tx.update('samples/missing', { a: 1 }), 'not-found'],
  ['a path that leaves its collection', tx => tx.set('samples/../users', { a: 1 }), 'invalid'],
  ['a path without an id', tx => tx.set('samples', { a: 1 }), 'invalid'],
  [
    'a field that would change what records are',
    tx => tx.set('samples/1', JSON.parse('{"__proto__":{"a":1}}')),
    'invalid',
  ],
  ['a change that does not exist', tx => tx.set('samples/1', { a: { $run: 'x' } }), 'invalid'],
  ['more than a document holds', tx => tx.set('samples/1', { a: 'x'.repeat(4 * 1024 * 1024) }), 'too-large'],
])('refuses %s', async (_, work, code) => {
  await expect(write(work)).rejects.toMatchObject({ code });
});

it('keeps nothing of a transaction that fails, and stays usable', async () => {
  const failing = write(async tx => {
    await tx.set('samples/half', { a: 1 });
    await tx.nextCounter('halves');
    throw new Error('changed my mind');
  });
  await expect(failing).rejects.toThrow('changed my mind');
  expect(await store.read('samples/half')).toBeUndefined();
  expect(await store.transaction(tx => tx.nextCounter('halves'))).toBe(1);
});

it('waits for writes that nobody waited for, and keeps nothing when one of them fails', async () => {
  await write(async tx => void tx.set('samples/unawaited', { a: 1 }));
  expect(await store.read('samples/unawaited')).toMatchObject({ a: 1 });
  const failing = write(async tx => {
    void tx.update('samples/unawaited', { a: 2 });
    void tx.update('samples/missing', { a: 2 });
  });
  await expect(failing).rejects.toMatchObject({ code: 'not-found' });
  expect(await store.read('samples/unawaited')).toMatchObject({ a: 1 });
});

it('sees its own writes, and refuses to look past them', async () => {
  await write(async tx => {
    await tx.set('samples/own', { a: 1 });
    expect(await tx.list('samples', { where: [['$id', '==', 'own']] })).toHaveLength(1);
    await expect(store.read('samples/own')).rejects.toThrow('Inside a transaction');
  });
});

it('lets triggers write in the same transaction, whose numbers have no gaps', async () => {
  await Promise.all(Array.from({ length: 20 }, () => write(tx => tx.add('orders', { status: 'Pending' }))));
  const numbers = (await store.list<{ orderId: number }>('orders')).map(order => order.orderId);
  expect(numbers.toSorted((one, other) => one - other)).toEqual(
    Array.from({ length: 20 }, (_, index) => index + 1),
  );
  expect(await store.read('analytics/orders')).toMatchObject({ count: 20 });
});

it('sets nothing off when nothing changes', async () => {
  await write(tx => tx.set('orders/still', { status: 'Pending', at: noon }));
  const before = await store.read('analytics/orders');
  await write(tx => tx.merge('orders/still', { status: 'Pending', at: noon }));
  await write(tx => tx.delete('orders/never-there'));
  expect(await store.read('analytics/orders')).toEqual(before);
});

it('tells triggers the ids in the path, and runs them one after the other', async () => {
  await write(tx =>
    Promise.all(
      ['s', 'm', 'l'].map(size => tx.set(`products/shirt/options/${size}`, { name: size.toUpperCase() })),
    ),
  );
  await write(tx => tx.delete('products/shirt/options/l'));
  expect(await store.read('products/shirt')).toEqual({ id: 'shirt', options: { s: 'S', m: 'M' } });
});

it.each([
  ['triggers that set off each other', 'endless/1', 'without end'],
  ['what a trigger refuses, even if the writer overlooks it', 'guarded/1', 'refused by a trigger'],
])('keeps nothing of %s', async (_, path, reason) => {
  await expect(write(tx => tx.set(path, {}).catch(() => {}))).rejects.toThrow(reason);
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
  ['equal moments', { where: [['since', '==', new Date(2)]] }, 'chitra'],
  ['one of', { where: [['age', 'in', [25, 'unknown']]] }, 'ben dev'],
  ['one of none', { where: [['age', 'in', []]] }, ''],
  ['one of these ids', { where: [['$id', 'in', ['dev', 'ben', 'nobody']]] }, 'ben dev'],
  ['has an item', { where: [['tags', 'has', 'a']] }, 'asha dev esra'],
  ['a range finds its own type', { where: [['age', '>', 25]] }, 'asha chitra'],
  [
    'a range of texts, past emojis',
    {
      where: [
        ['name', '>=', 'es'],
        ['name', '<=', 'es\uf8ff'],
      ],
    },
    'esra',
  ],
  ['ordered, without those that lack the field', { orderBy: ['since', 'descending'] }, 'dev ben chitra asha'],
  ['ties by id', { where: [['age', '>=', 0]], orderBy: ['age', 'descending'] }, 'chitra asha ben'],
  ['the next page', { orderBy: ['since', 'ascending'], after: [new Date(2), 'chitra'], limit: 1 }, 'ben'],
  [
    'the page before',
    { orderBy: ['since', 'ascending'], before: [new Date(5), 'dev'], limit: 2 },
    'chitra ben',
  ],
  ['the next page by id', { after: ['chitra', 'chitra'], limit: 1 }, 'dev'],
  ['quotes in a field name', { where: [["a' or 'a'='a", '==', 1]] }, ''],
])('finds: %s', async (_, query, found) => {
  await write(async tx => {
    for (const { id, ...person } of people) await tx.set(`people/${id}`, person);
  });
  expect((await store.list('people', query)).map(({ id }) => id).join(' ')).toBe(found);
});
