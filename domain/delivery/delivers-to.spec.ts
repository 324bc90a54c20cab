import { expect, it } from 'vitest';
import { deliversTo } from './delivers-to.ts';
import type { DeliverySettings } from './delivery-settings.ts';

const deliveryPincodes = [{ pincode: '682001' }, { pincode: '682002', active: false }];

it.each<[string, Partial<DeliverySettings>, string, boolean]>([
  [
    'delivers anywhere when all pincodes are allowed',
    { isAllowAllPincodes: true, deliveryPincodes },
    '110001',
    true,
  ],
  ['accepts a listed pincode', { isAllowAllPincodes: false, deliveryPincodes }, '682001', true],
  ['ignores a space in the pincode', { isAllowAllPincodes: false, deliveryPincodes }, '682 001', true],
  [
    'ignores the last four digits of a ZIP+4 code',
    { isAllowAllPincodes: false, deliveryPincodes: [{ pincode: '10001' }] },
    '10001-1234',
    true,
  ],
  ['rejects an inactive pincode', { isAllowAllPincodes: false, deliveryPincodes }, '682002', false],
  ['rejects an unlisted pincode', { isAllowAllPincodes: false, deliveryPincodes }, '110001', false],
  ['delivers nowhere without a pincode list', { isAllowAllPincodes: false }, '682001', false],
  ['delivers anywhere without settings', {}, '682001', true],
])('%s', (_, settings, pincode, delivers) => expect(deliversTo(pincode, settings)).toBe(delivers));
