import { expect, it } from 'vitest';
import { fromWire, toWire } from './values.ts';

const noon = new Date('2026-12-26T12:00:00Z');

it('brings moments back from the wire as dates, at any depth', () => {
  const order = { createdAt: noon, timeline: [{ time: noon }], note: 'noon', agent: null };
  const arrived = fromWire(JSON.parse(JSON.stringify(toWire(order))));
  expect(arrived).toEqual(order);
  // What was read may be sent on as it is.
  expect(JSON.stringify(arrived)).toBe(JSON.stringify(toWire(order)));
});

it.each([Number.NaN, Number.POSITIVE_INFINITY, fromWire({ $time: 1e300 })])(
  'refuses %s, which JSON would turn into null',
  value => expect(() => toWire({ wallet: { balance: value } })).toThrow('cannot be stored'),
);

it('leaves out fields without a value', () => {
  expect(toWire({ name: 'Asha', subRole: undefined })).toEqual({ name: 'Asha' });
});
