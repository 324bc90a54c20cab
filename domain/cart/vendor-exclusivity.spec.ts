import { expect, it } from 'vitest';
import { canShareCart } from './vendor-exclusivity.ts';

const exclusive = ['A', 'B'];

it.each([
  ['allows a second product of the same exclusive vendor', 'A', ['A'], true],
  ["rejects the shop's own product next to an exclusive vendor", '', ['A'], false],
  ['rejects a regular vendor next to an exclusive one', 'C', ['A'], false],
  ['rejects a second exclusive vendor', 'B', ['A'], false],
  ['rejects an exclusive vendor next to a regular one', 'A', ['C'], false],
  ["allows a regular vendor next to the shop's own product", 'C', [''], true],
  ['allows any vendor in an empty cart', 'A', [], true],
])('%s', (_, vendorId, inCart, expected) =>
  expect(
    canShareCart(
      { vendorId },
      inCart.map(vendorId => ({ vendorId })),
      exclusive,
    ),
  ).toBe(expected),
);
