import { expect, it } from 'vitest';
import type { Write } from '#domain/cloud/protocol';
import { callers } from '#backend/testing/as-caller';
import { countWrites } from './write-budget.ts';

const large: Write = { kind: 'set', path: 'users/asha/cart/1', data: { note: 'x'.repeat(7_000_000) } };
const small: Write = { kind: 'delete', path: 'users/asha/cart/1' };

it('limits how much a customer can write in a day, without affecting other users', () => {
  const { shopper, otherShopper, vendor } = callers;
  const accepted = Array.from({ length: 8 }, () => countWrites(shopper, [large]));
  expect(accepted).toEqual([...Array<boolean>(7).fill(true), false]);
  expect(countWrites(shopper, [small])).toBe(false);
  expect(countWrites(otherShopper, [small])).toBe(true);
  expect(Array.from({ length: 8 }, () => countWrites(vendor, [large]))).not.toContain(false);
});

it('counts many small documents too', () => {
  const batch = Array<Write>(500).fill(small);
  const accepted = Array.from({ length: 200 }, () => countWrites({ ...callers.shopper, uid: 'bo' }, batch));
  expect(accepted.filter(Boolean)).toHaveLength(102);
});
