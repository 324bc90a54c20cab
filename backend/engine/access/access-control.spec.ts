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

const { shopper, neighbour, admin, guest } = callers;
const store = await openTestStore();
const sentAt = new Date('2026-12-26T12:00:00Z');
await store.transaction(async tx => {
  await tx.set('parcels/1', { owner: 'asha', status: 'packed', cost: 7, sentAt } satisfies Parcel);
  await tx.set('parcels/2', { owner: 'asha', status: 'sent' } satisfies Parcel);
  await tx.set('parcels/3', { owner: 'ravi', status: 'packed', cost: 3 } satisfies Parcel);
  await tx.set('secrets/1', {});
});

it.each<[what: string, Caller, Query, found: string | 'denied']>([
  ['a shopper finds her own parcels', shopper, {}, '1 2'],
  ['also by id', shopper, { where: [['$id', 'in', ['1', '3']]] }, '1'],
  ['an administrator finds all', admin, {}, '1 2 3'],
  ['a guest may not even ask', guest, {}, 'denied'],
  ['hidden fields cannot be searched', shopper, { where: [['cost', '>', 5]] }, 'denied'],
  ['nor give the order', shopper, { orderBy: ['cost', 'ascending'] }, 'denied'],
  ['for whom they are not hidden they can', admin, { where: [['cost', '>', 5]] }, '1'],
])('%s', async (_, who, query, found) => {
  const answer = await asCaller(store, who, table)
    .list('parcels', query)
    .then(
      rows => rows.map(({ id }) => id).join(' '),
      refused => refused.code,
    );
  expect(answer).toBe(found);
});

it('shows a record without its hidden fields, and dates as dates', async () => {
  const parcel = { id: '1', owner: 'asha', status: 'packed', sentAt };
  expect(await asCaller(store, shopper, table).read('parcels/1')).toEqual(parcel);
  expect(await asCaller(store, admin, table).read('parcels/1')).toEqual({ ...parcel, cost: 7 });
});

it.each<[what: string, work: () => Promise<unknown>, code: string | undefined]>([
  ['reads a missing document', () => asCaller(store, shopper, table).read('parcels/9'), undefined],
  ["reads a neighbour's", () => asCaller(store, shopper, table).read('parcels/3'), 'denied'],
  ['reads what has no rules', () => asCaller(store, admin, table).read('secrets/1'), 'denied'],
  ['lists what has no rules', () => asCaller(store, admin, table).list('secrets'), 'denied'],
  ['asks nonsense', () => asCaller(store, shopper, table).list('parcels', { limit: -1 }), 'invalid'],
  ['writes what has no rules', () => asCaller(store, admin, table).set('secrets/2', {}), 'denied'],
  [
    'creates where only changes are allowed',
    () => asCaller(store, shopper, table).set('parcels/8', {}),
    'denied',
  ],
  [
    "cancels a neighbour's parcel",
    () => asCaller(store, shopper, table).update('parcels/3', { status: 'cancelled' }),
    'denied',
  ],
  [
    'slips another field in',
    () => asCaller(store, shopper, table).update('parcels/1', { status: 'cancelled', owner: 'x' }),
    'denied',
  ],
  [
    'cancels her own',
    () => asCaller(store, shopper, table).update('parcels/1', { status: 'cancelled' }),
    undefined,
  ],
  ['deletes without a rule', () => asCaller(store, shopper, table).delete('parcels/1'), 'denied'],
  ['writes where the id is the own', () => asCaller(store, shopper, table).set('notes/asha', {}), undefined],
  ['writes where the id is not', () => asCaller(store, neighbour, table).set('notes/asha2', {}), 'denied'],
  [
    'repeats what is so already',
    () => asCaller(store, admin, table).merge('parcels/3', { status: 'packed' }),
    undefined,
  ],
  [
    'guesses a hidden value by repeating it',
    () => asCaller(store, shopper, table).merge('parcels/1', { cost: 7 }),
    'denied',
  ],
])('somebody %s', async (_, work, code) => {
  expect(
    await work().then(
      () => undefined,
      refused => refused.code,
    ),
  ).toBe(code);
});

it('takes a write that is sent again only once', async () => {
  const table: RulesTable = { 'counters/{id}': { create: () => true, update: () => true } };
  const phone = new GuardedStore(store, new AccessControl(table), shopper);
  const more: Write = { kind: 'merge', path: 'counters/1', data: { count: fieldOp.increment(1) } };
  for (const writeId of ['first', 'first', 'second']) await phone.write(writeId, [more]);
  expect(await store.read('counters/1')).toMatchObject({ count: 2 });
});

it('refuses rules for one document beside those of its collection', () => {
  expect(() => asCaller(store, admin, { 'a/{id}': {}, 'a/b': {} })).toThrow('a/b has rules of its own');
});
