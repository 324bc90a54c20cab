import { expect, it } from 'vitest';
import { fromWire, toWire } from './values.ts';

const noon = new Date('2026-12-26T12:00:00Z');

it('deserializes timestamps as dates, at any depth', () => {
  const order = { createdAt: noon, timeline: [{ time: noon }], note: 'noon', agent: null };
  const received = fromWire(JSON.parse(JSON.stringify(toWire(order))));
  expect(received).toEqual(order);
  // A deserialized value can be serialized again without toWire.
  expect(JSON.stringify(received)).toBe(JSON.stringify(toWire(order)));
});

it.each([Number.NaN, Number.POSITIVE_INFINITY, fromWire({ $time: 1e300 })])(
  'rejects %s, which JSON would turn into null',
  value => expect(() => toWire({ wallet: { balance: value } })).toThrow('cannot be stored'),
);

it('omits undefined fields', () => {
  expect(toWire({ name: 'Asha', subRole: undefined })).toEqual({ name: 'Asha' });
});
