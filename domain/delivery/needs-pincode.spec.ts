import { expect, it } from 'vitest';
import { needsPincode } from './needs-pincode.ts';

const pincode = { pincode: '15000', cost: '2' };
const documents = {
  pricedAreas: { 'features/delivery': { isAllowAllPincodes: true, deliveryPincodes: [pincode] } },
  formerlyPricedAreas: {
    'features/delivery': { isAllowAllPincodes: true, deliveryPincodes: [{ ...pincode, active: false }] },
  },
  listedAreasOnly: { 'features/delivery': { isAllowAllPincodes: false, deliveryPincodes: [] } },
  regions: { 'features/multiRegion': { active: true } },
  nothing: {},
};

it.each([
  ['INR', 'nothing', true],
  ['KWD', 'nothing', false],
  ['KWD', 'pricedAreas', true],
  ['KWD', 'formerlyPricedAreas', false],
  ['KWD', 'listedAreasOnly', true],
  ['KWD', 'regions', true],
] as const)('with %s and %s, an address needs a pincode: %s', async (currencyCode, stored, expected) => {
  const read = async (path: string) => (documents[stored] as Record<string, object>)[path];
  const reader = { read } as Parameters<typeof needsPincode>[0];
  expect(await needsPincode(reader, { currencyCode, multiRegion: true })).toBe(expected);
});
