import { expect, it } from 'vitest';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { AccessControl, type RulesTable } from './access-control.ts';
import type { Caller } from './caller.ts';
import { GuardedStore } from './guarded-store.ts';
import { changesOnly } from './field-rules.ts';
import { publicView, type Rules } from './rules.ts';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '../testing/open-test-store.ts';

interface Parcel {
  owner: string;
  status: 'packed' | 'sent' | 'cancelled';
  cost?: number;
  sentAt?: Date;
}

const table: RulesTable = {
  'parcels/{id}': {
    view: ({ uid, role }) => (uid ? { uid, all: role === 'admin' } : undefined),
    scope: ({ uid, all }) => (all ? [] : [['owner', '==', uid]]),
    project: ({ cost, ...parcel }, { all }) => (all ? { ...parcel, cost } : parcel),
    hiddenFields: ({ all }) => (all ? [] : ['cost']),
    update: ({ uid }, change) =>
      change.before.owner === uid &&
      change.before.status === 'packed' &&
      change.after.status === 'cancelled' &&
      changesOnly(change, ['status']),
  } satisfies Rules<Parcel, { uid: string; all: boolean }>,
  'notes/{id}': { view: publicView, create: ({ uid }, { ids: [id] }) => id === uid } satisfies Rules<object>,
};

const { shopper, otherShopper, admin, guest } = callers;
const store = await openTestStore();
const sentAt = new Date('2026-12-26T12:00:00Z');
await store.transaction(async tx => {
  await tx.set('parcels/1', { owner: 'asha', status: 'packed', cost: 7, sentAt } satisfies Parcel);
  await tx.set('parcels/2', { owner: 'asha', status: 'sent' } satisfies Parcel);
  await tx.set('parcels/3', { owner: 'ravi', status: 'packed', cost: 3 } satisfies Parcel);
  await tx.set('secrets/1', {});
});

it.each<[title: string, Caller, Query, idsOrErrorCode: string]>([
  ['a shopper lists only her own parcels', shopper, {}, '1 2'],
  ['the scope also applies to a query by id', shopper, { where: [['$id', 'in', ['1', '3']]] }, '1'],
  ['an administrator lists all parcels', admin, {}, '1 2 3'],
  ['a guest is denied', guest, {}, 'denied'],
  ['filtering by a hidden field is denied', shopper, { where: [['cost', '>', 5]] }, 'denied'],
  ['ordering by a hidden field is denied', shopper, { orderBy: ['cost', 'ascending'] }, 'denied'],
  ['a caller who can see the field can filter by it', admin, { where: [['cost', '>', 5]] }, '1'],
])('%s', async (_, caller, query, expected) => {
  const result = await asCaller(store, caller, table)
    .list('parcels', query)
    .then(
      rows => rows.map(({ id }) => id).join(' '),
      error => error.code,
    );
  expect(result).toBe(expected);
});

it('omits hidden fields and preserves dates', async () => {
  const parcel = { id: '1', owner: 'asha', status: 'packed', sentAt };
  expect(await asCaller(store, shopper, table).read('parcels/1')).toEqual(parcel);
  expect(await asCaller(store, admin, table).read('parcels/1')).toEqual({ ...parcel, cost: 7 });
});

it("reads another user's document like a missing one", async () => {
  expect(await asCaller(store, shopper, table).read('parcels/3')).toBeUndefined();
});

it.each<[title: string, operation: () => Promise<unknown>, errorCode: string | undefined]>([
  ['reads a missing document', () => asCaller(store, shopper, table).read('parcels/9'), undefined],
  ['reads a path without rules', () => asCaller(store, admin, table).read('secrets/1'), 'denied'],
  ['lists a collection without rules', () => asCaller(store, admin, table).list('secrets'), 'denied'],
  ['sends an invalid query', () => asCaller(store, shopper, table).list('parcels', { limit: -1 }), 'invalid'],
  ['writes to a path without rules', () => asCaller(store, admin, table).set('secrets/2', {}), 'denied'],
  [
    'creates where only updates are allowed',
    () => asCaller(store, shopper, table).set('parcels/8', {}),
    'denied',
  ],
  [
    "cancels another user's parcel",
    () => asCaller(store, shopper, table).update('parcels/3', { status: 'cancelled' }),
    'denied',
  ],
  [
    'also changes a protected field',
    () => asCaller(store, shopper, table).update('parcels/1', { status: 'cancelled', owner: 'x' }),
    'denied',
  ],
  [
    'cancels her own parcel',
    () => asCaller(store, shopper, table).update('parcels/1', { status: 'cancelled' }),
    undefined,
  ],
  ['deletes without a rule', () => asCaller(store, shopper, table).delete('parcels/1'), 'denied'],
  [
    'creates a document under her own id',
    () => asCaller(store, shopper, table).set('notes/asha', {}),
    undefined,
  ],
  [
    'creates a document under another id',
    () => asCaller(store, otherShopper, table).set('notes/asha2', {}),
    'denied',
  ],
  [
    'writes the values that are already stored',
    () => asCaller(store, admin, table).merge('parcels/3', { status: 'packed' }),
    undefined,
  ],
  [
    'probes a hidden value with a no-op write',
    () => asCaller(store, shopper, table).merge('parcels/1', { cost: 7 }),
    'denied',
  ],
])('checks access when a caller %s', async (_, operation, code) => {
  expect(
    await operation().then(
      () => undefined,
      error => error.code,
    ),
  ).toBe(code);
});

it('applies a write only once per idempotency key', async () => {
  const table: RulesTable = { 'counters/{id}': { create: () => true, update: () => true } };
  const guarded = new GuardedStore(store, new AccessControl(table), shopper);
  const increment: Write = { kind: 'merge', path: 'counters/1', data: { count: fieldOp.increment(1) } };
  for (const writeId of ['first', 'first', 'second']) await guarded.write(writeId, [increment]);
  expect(await store.read('counters/1')).toMatchObject({ count: 2 });
});

it('limits the writes of a batch where one takes long, also across collections', async () => {
  const table: RulesTable = {
    'counters/{id}/steps/{step}': { create: () => true, maxWritesPerBatch: 2 },
  };
  const guarded = new GuardedStore(store, new AccessControl(table), shopper);
  const writes: Write[] = ['a', 'b', 'c'].map(id => ({
    kind: 'set',
    path: `counters/${id}/steps/1`,
    data: {},
  }));
  await expect(guarded.write('large', writes)).rejects.toMatchObject({ code: 'too-many' });
  await guarded.write('small', writes.slice(1));
});

it('rejects rules for a document whose collection also has rules', () => {
  expect(() => asCaller(store, admin, { 'a/{id}': {}, 'a/b': {} })).toThrow('a/b has rules of its own');
});

it('gives a caller the same answer for a right and a wrong guess at a hidden field', async () => {
  await store.transaction(tx => tx.set('parcels/4', { owner: 'asha', status: 'packed', cost: 7 }));
  for (const cost of [7, 8])
    await expect(
      asCaller(store, shopper, table).merge('parcels/4', { status: 'cancelled', cost }),
    ).rejects.toMatchObject({ code: 'denied', message: 'You may not write parcels/4' });
});

it("does not let one user's idempotency key swallow another's write", async () => {
  const access = new AccessControl(table);
  for (const caller of [otherShopper, admin])
    await new GuardedStore(store, access, caller).write('same\0key', [
      { kind: 'set', path: `notes/${caller.uid}`, data: {} },
    ]);
  expect(await store.read(`notes/${admin.uid}`)).toBeDefined();
});

it('fails closed when a rule trips over malformed data', async () => {
  const table: RulesTable = {
    'tags/{id}': {
      view: publicView,
      project: ({ name }) => ({ name: name.trim() }),
      create: (_, { after }) => after.name.trim() !== '',
    } satisfies Rules<{ name: string }>,
  };
  const client = asCaller(store, shopper, table);
  await expect(client.set('tags/1', { name: 7 })).rejects.toMatchObject({ code: 'denied' });
  await client.set('tags/2', { name: 'Tea' });
  await store.transaction(tx => tx.set('tags/3', { name: 7 }));
  expect(await client.list('tags')).toEqual([{ id: '2', name: 'Tea' }]);
});
