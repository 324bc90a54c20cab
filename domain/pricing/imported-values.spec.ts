import { expect, it } from 'vitest';
import { bookableDays } from '../appointment/bookable-days.ts';
import type { Coupon } from '../coupon/coupon.ts';
import { isForOthers } from '../coupon/eligibility.ts';
import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import { countFreePlaces } from '../delivery/delivery-slots.ts';
import type { OrderLine } from '../order/order-line.ts';
import { maxShares, noWalletLimits } from '../payment/wallet-shares.ts';
import { pickDropPrice } from '../pick-drop/pick-drop-price.ts';
import { isOrderable } from '../product/listing.ts';
import type { Product } from '../product/product.ts';
import { servesPincode } from '../region/region-pincode.ts';
import { weekdays } from '../time/weekdays.ts';
import { couponDiscount } from './coupon-discount.ts';
import { deliveryTerms } from './delivery-charge.ts';
import { withUserPrices } from './display-prices.ts';
import { reachesMinimum } from './reaches-minimum.ts';
import { unitPrice } from './unit-price.ts';

/*
 * Nobody has checked the values of an import, or of an earlier version. What is missing or has another type must neither give
 * anything away nor keep anybody from ordering.
 */

const pricing = { uid: '', isRetailer: false, RFQFeature: true, at: new Date(), timeZone: 'UTC' };
const priceOf = (fields: object) =>
  unitPrice({ prodPrice: 100, ...fields } as unknown as Product, { quantity: 2 }, pricing, true).price;

const line = { price: 100, quantity: 1, gst: 0 } as OrderLine;
const discountOf = (coupon: object) =>
  couponDiscount({ notApplicableProducts: [], maxDiscount: 0, ...coupon } as unknown as Coupon, [line], false)
    .total;

const freeFrom = (freeDeliveryAmnt: unknown) => {
  const deliveryPincodes = [{ pincode: '682001', freeDeliveryAmnt }];
  const settings = { freeDeliveryAmt: '500', deliveryPincodes } as unknown as DeliverySettings;
  return deliveryTerms(settings, '682001', []).freeFrom;
};

const deal = {
  ...{ isAllowed: true, discount: 20 },
  start: { date: '2020-01-01T00:00', time: '2020-01-01T00:00' },
  end: { date: '2999-01-01T00:00', time: '2999-01-01T00:00' },
};
const order = { products: [], totalAmountToPaid: 100, defaultGst: 0 };
const textPrices = { prodPrice: '60', discountedPrice: '50' } as unknown as Product;
const textPacks = {
  isPriceList: true,
  priceList: [{ price: '60', discountedPrice: '' }],
} as unknown as Product;
const clearedPrice = { prodPrice: '', discountedPrice: '' } as unknown as Product;
const closedWeek = weekdays.map(day => ({ day, active: false, schedule: null as never }));
const parcelPrices = { baseCost: '50', baseWeight: '5', cost: '10' } as never;

it.each<[what: string, read: () => unknown, expected: unknown]>([
  [
    'an extra charge that is a text',
    () => priceOf({ extraCharges: { active: true, charge: '3', chargeAllQty: true } }),
    103,
  ],
  ['a price that is a text', () => withUserPrices(textPrices, pricing).product.discountedPrice, 50],
  [
    'the price of a pack that is a text',
    () => withUserPrices(textPacks, pricing).product.priceList?.[0]?.discountedPrice,
    60,
  ],
  ['a price that was cleared', () => isOrderable(clearedPrice), false],
  [
    'a deal whose users are null',
    () => priceOf({ deal: { ...deal, specificUsers: { active: true, users: null } } }),
    80,
  ],
  [
    'a deal without a start',
    () => priceOf({ deal: { isAllowed: true, discount: 90, start: null, end: null } }),
    100,
  ],
  [
    'a slab whose price was cleared',
    () => priceOf({ priceSlabs: { active: true, singleSlabs: [{ qty: [2, 9], price: '', mrp: 0 }] } }),
    100,
  ],
  ['a coupon that does not say whether it is a percentage', () => discountOf({ amount: 50 }), 0],
  [
    'a coupon whose products are null',
    () =>
      discountOf({
        type: 'flat',
        amount: 50,
        applicableStatus: 'notApplicable',
        notApplicableProducts: null,
      }),
    50,
  ],
  [
    'a coupon whose users are null',
    () => isForOthers({ specificUsers: { isAllowed: true, users: null } } as never, 'asha'),
    true,
  ],
  [
    'the places of a delivery time that are texts',
    () => countFreePlaces({ orderLimit: '10', orderCreated: '3' } as never),
    7,
  ],
  ['a delivery time whose orders were never counted', () => countFreePlaces({ orderLimit: 10 } as never), 10],
  [
    'a closed weekday whose appointment times are null',
    () => bookableDays({ maxDays: 7, schedules: closedWeek }, new Date(), 'UTC').length,
    0,
  ],
  ['a cleared limit for free deliveries to a pincode', () => freeFrom(''), 500],
  ['a limit for free deliveries to a pincode that is a text', () => freeFrom('300'), 300],
  ['a region whose pincodes are null', () => servesPincode({ pincodes: null } as never, '682001'), true],
  [
    'a balance that is a text',
    () => maxShares(order, { balance: '60' } as never, noWalletLimits).walletAmount,
    60,
  ],
  ['a reward without a minimum', () => reachesMinimum(100, null), false],
  ['a reward whose minimum was cleared', () => reachesMinimum(100, '' as never), false],
  [
    'the prices of a parcel that are texts',
    () =>
      pickDropPrice({ weight: 6 }, 0, { active: true, deliveryByWeight: parcelPrices, costPerKm: 0, gst: 0 }),
    60,
  ],
])('reads %s', (_, read, expected) => expect(read()).toBe(expected));
