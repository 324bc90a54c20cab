import { expect, it } from 'vitest';
import { servesPincode, toRegionPincode } from './region-pincode.ts';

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
