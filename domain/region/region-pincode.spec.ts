import { expect, it } from 'vitest';
import { findUnservedPincodes, servesPincode, toRegionPincode } from './region-pincode.ts';

it.each([
  ['682001', 682001],
  ['६८२ ००१', 682001],
  ['01067', '01067'],
  [' SW1A 1AA ', 'SW1A 1AA'],
])('stores "%s" as %j, and finds it again', (typed, stored) => {
  const region = { pincodes: [toRegionPincode(typed)] };
  expect(region.pincodes).toEqual([stored]);
  expect([typed, '99999'].map(pincode => servesPincode(region, pincode))).toEqual([true, false]);
});

it('still serves a pincode whose first zero was not stored', () =>
  expect(['01067', '1067', '11067'].map(pincode => servesPincode({ pincodes: [1067] }, pincode))).toEqual([
    true,
    true,
    false,
  ]));

it.each([
  ['the pincodes that no region lists', [{ pincodes: [682001] }, { pincodes: [682003] }], ['682002']],
  ['none if a region without pincodes serves all', [{ pincodes: [682001] }, {}], []],
  ['none without regions', [], []],
])('finds %s', (_, regions, expected) =>
  expect(findUnservedPincodes(regions, ['682 001', '682002', ' 682002', '', '682003'])).toEqual(expected),
);
