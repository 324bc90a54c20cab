import { expect, it } from 'vitest';
import { deliversTo } from './delivers-to.ts';
import type { DeliverySettings } from './delivery-settings.ts';

const deliveryPincodes = [{ pincode: '682001' }, { pincode: '682002', active: false }];

it.each<[string, Partial<DeliverySettings> | undefined, string, boolean]>([
  ['the shop goes everywhere', { isAllowAllPincodes: true, deliveryPincodes }, '110001', true],
  ['a listed pincode', { isAllowAllPincodes: false, deliveryPincodes }, '682001', true],
  ['the same with a gap', { isAllowAllPincodes: false, deliveryPincodes }, '682 001', true],
  ['one that is switched off', { isAllowAllPincodes: false, deliveryPincodes }, '682002', false],
  ['an unlisted one', { isAllowAllPincodes: false, deliveryPincodes }, '110001', false],
  ['no list yet', { isAllowAllPincodes: false }, '682001', false],
  ['no settings yet', undefined, '682001', false],
])('%s', (_, settings, pincode, delivers) => expect(deliversTo(pincode, settings)).toBe(delivers));
