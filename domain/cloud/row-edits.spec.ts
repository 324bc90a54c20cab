import { expect, it } from 'vitest';
import { applyRowEdits, editRows } from './row-edits.ts';
import type { RowEdit } from './values.ts';

interface Row {
  code: string;
  cost?: number;
  min?: number;
}

interface Operand {
  key: string[];
  edits: RowEdit[];
  order?: string[];
}

/** Applies the edits between two versions to a third one. */
function merge<T>(loaded: T[], edited: T[], current: T[], ...fields: (keyof T & string)[]): unknown[] {
  const operation = JSON.stringify(editRows(loaded, edited, ...fields));
  const { key, edits, order } = (JSON.parse(operation) as { $edit: Operand }).$edit;
  return applyRowEdits(current, key, edits, order);
}

const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(code => ({ code, cost: 1, min: 1 })) as [Row, Row, Row, Row];

it.each<[string, loaded: Row[], edited: Row[], current: Row[], stored: Row[]]>([
  ['rows that others have added', [a], [a, b], [a, c], [a, c, b]],
  ['rows that others have removed', [a, b], [a, { ...b, cost: 2 }], [b], [{ ...b, cost: 2 }]],
  [
    'the fields that others have changed',
    [a],
    [{ ...a, cost: 2 }],
    [{ ...a, min: 2 }],
    [{ ...a, cost: 2, min: 2 }],
  ],
  ['the place of a row with a new key', [a, b], [c, b], [a, b], [c, b]],
  ['the place of a row with a new key beside an added one', [a], [b, c], [a, d], [b, d, c]],
  ['the place of a new row above another', [b], [a, b], [b], [a, b]],
  ['the new order of rows that have exchanged their keys', [a, b], [b, a], [a, b], [b, a]],
  [
    'what others have added and changed beside a new order',
    [a, b],
    [b, a],
    [a, { ...b, min: 2 }, d],
    [{ ...b, min: 2 }, a, d],
  ],
  ['a new order when a save is repeated', [a, b], [b, a], [b, a], [b, a]],
  ['an edited row that was removed meanwhile', [a], [{ ...a, cost: 2 }], [], [{ ...a, cost: 2 }]],
  ['one row that two people have added', [], [{ ...a, cost: 2 }], [a], [{ ...a, cost: 2 }]],
  ['the other of two rows with the same key', [a, { ...a, cost: 2 }], [a], [a, { ...a, cost: 2 }], [a]],
  ['one row when a save is repeated', [a], [b, c], [b, c], [b, c]],
  ['the other of two rows when a save is repeated', [a, { ...a, cost: 2 }], [a], [a], [a]],
])('keeps %s', (_, loaded, edited, current, stored) =>
  expect(merge(loaded, edited, current, 'code')).toEqual(stored),
);

it.each([
  { loaded: [1, 2], edited: [2, 3], current: [1, 2, 4], stored: [2, 4, 3] },
  { loaded: [1], edited: [2], current: [1, 2], stored: [2] },
  { loaded: [1, 1], edited: [1], current: [1, 1], stored: [1] },
  { loaded: [1, 1], edited: [1], current: [1], stored: [1] },
])('merges $loaded, edited to $edited, into $current', ({ loaded, edited, current, stored }) =>
  expect(merge(loaded, edited, current)).toEqual(stored),
);

it('adds a row that is not stored, even if it was not edited', () =>
  expect(applyRowEdits([b], ['code'], [[a, a]])).toEqual([b, a]));
