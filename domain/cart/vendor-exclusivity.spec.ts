import { expect, it } from 'vitest';
import { canShareCart } from './vendor-exclusivity.ts';

const exclusive = ['A', 'B'];

it.each([
  ['a second product of the exclusive seller', 'A', ['A'], true],
  ['the shop itself beside an exclusive seller', '', ['A'], false],
  ['an ordinary seller beside an exclusive one', 'C', ['A'], false],
  ['another exclusive seller', 'B', ['A'], false],
  ['an exclusive seller beside an ordinary one', 'A', ['C'], false],
  ['an ordinary seller beside the shop', 'C', [''], true],
  ['anybody in an empty cart', 'A', [], true],
])('%s', (_, vendorId, inCart, fits) =>
  expect(
    canShareCart(
      { vendorId },
      inCart.map(vendorId => ({ vendorId })),
      exclusive,
    ),
  ).toBe(fits),
);
