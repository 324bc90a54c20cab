import { expect, it } from 'vitest';
import { checkoutIssue } from '../cart/checkout-issue.ts';
import type { CartItem } from '../cart/cart-item.ts';
import type { Coupon } from '../coupon/coupon.ts';
import { findCouponIssue } from '../coupon/eligibility.ts';
import { activeMembership } from '../membership/active-membership.ts';
import { offeredPlans } from '../membership/membership-item.ts';
import type { MembershipSettings } from '../membership/membership-settings.ts';
import { exceedsMaxPieces } from '../order/edit-order.ts';
import type { FreeProductOffer } from '../order/free-product-offer.ts';
import { orderBalance } from '../order/order-balance.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { Order } from '../order/order.ts';
import type { PayableOrder } from '../payment/payment-terms.ts';
import { affordableShares, noWalletLimits } from '../payment/wallet-shares.ts';
import type { Product } from '../product/product.ts';
import type { User } from '../user/user.ts';
import { referrerReward } from '../wallet/referral-settings.ts';
import { usableCashback } from '../wallet/usable-cashback.ts';
import { amountsToPay, bestFreeProductOffer } from './amounts-to-pay.ts';
import { deliveryTerms } from './delivery-charge.ts';
import { orderTotals } from './order-totals.ts';
import { findPriceSlab } from './slab.ts';

/*
 * Every rule that changes at a limit, one step below it, exactly at it, and one step above. The amounts are worked out by hand.
 */

const slab = { qty: [5, 10], price: 8, mrp: 10 };
const slabPrice = (quantity: number) =>
  findPriceSlab({ priceSlabs: { active: true, singleSlabs: [slab] } } as unknown as Product, quantity)?.price;

const line = { price: 100, quantity: 1, gst: 0, shippingWt: 0 } as OrderLine;
const totals = (freeDeliveryFrom: number) =>
  orderTotals([line], { isTaxed: false, deliveryCharge: 40, freeDeliveryFrom, deliveryTaxRate: 0 });

/** A parcel of this weight, where 1,000 g cost 50 and every further 100 g cost 10. */
const chargeForWeight = (shippingWt: number) =>
  deliveryTerms(
    {
      isAllowAllPincodes: true,
      deliveryByWeight: { active: true, baseWeight: 1000, baseCost: 50, cost: 10 },
    },
    '682001',
    [{ ...line, shippingWt }],
  ).charge;

/** The delivery charge of an order of 100 for a member whose delivery is free from this order value. */
const chargeForMember = (deliveryFreeAmount: number) => {
  const { deliveryCost, isDeliveryFree: _, ...amounts } = totals(Infinity);
  const delivery = { deliveryCost, status: 'deliverable' as const, freeDeliveryAmount: 0 };
  const membership = { isDeliveryFree: true, deliveryFreeAmount };
  return amountsToPay({ quote: { products: [line], delivery, ...amounts }, isTaxed: false, membership })
    .delivery;
};

const offers = [50, 100].map(orderAmount => ({ id: `from ${orderAmount}`, orderAmount }) as FreeProductOffer);

const coupon = {
  ...{ validUpto: '2026-12-31T00:00', qty: 5, usage: 0, perUser: 2, minOrderAmount: 100 },
} as unknown as Coupon;
const reject = (fields: Partial<Coupon>, context: object = {}) =>
  findCouponIssue(
    { ...coupon, ...fields },
    { uid: 'asha', at: new Date('2026-12-21T12:00Z'), timeZone: 'UTC', uses: 0, subtotal: 100, ...context },
  );
const at = (time: string) => new Date(time);

const cartLine = { price: 10, status: true, maxQty: 5, minQty: 3, totalQty: '', stopWhenNoQty: true };
const cartIssue = (quantity: number, fields: object = {}, limits: object = {}) =>
  checkoutIssue([{ ...cartLine, quantity, ...fields } as CartItem], {
    ...{ isClosed: false, minOrderAmount: 0, maxOrderAmount: 0, exclusiveVendors: [] },
    ...limits,
  })?.reason;

const membership = { isMember: true, planConfig: { name: 'Gold', validTill: '2026-12-21T12:00:00Z' } };
const isMemberAt = (time: string) => !!activeMembership({ membership } as unknown as User, at(time));

const payable = {
  ...{ products: [], totalAmountToPaid: 100, defaultGst: 0, status: 'Pending' },
} as unknown as PayableOrder & Pick<Order, 'status'>;
const fromWallet = (walletAmount: number) =>
  affordableShares(payable, { walletAmount, cashbackAmount: 0 }, { balance: 500 }, noWalletLimits)
    .walletAmount;

/** A confirmed order of 100 that is set to cash, after the customer has paid this amount online. */
const isPaidWith = (online: number) =>
  orderBalance({
    ...{ status: 'Confirmed', products: [line], totalAmountToPaid: 100, autoConfirmOrder: true },
    ...{ payment: { completed: false, mode: 'cash', details: null }, ledger: { paid: { online } } },
  } as unknown as Order).isPaid;

const isPlanOffered = (discountedPrice: number) =>
  offeredPlans({
    active: true,
    plans: [{ months: 1, price: 10, discountedPrice }],
  } as unknown as MembershipSettings).length > 0;

const referral = { active: true, referrerCashback: 0, friendCashback: 0, cashbackCount: 1 };

it.each<[rule: string, apply: (value: never) => unknown, cases: [value: unknown, expected: unknown][]]>([
  [
    'a price slab starts with its first quantity',
    slabPrice,
    [
      [4, undefined],
      [5, 8],
      [6, 8],
    ],
  ],
  [
    'a price slab ends with its last quantity',
    slabPrice,
    [
      [9, 8],
      [10, 8],
      [11, undefined],
    ],
  ],
  [
    'delivery is free from an order value',
    (from: number) => totals(from).deliveryCost,
    [
      [99.99, 0],
      [100, 0],
      [100.01, 40],
    ],
  ],
  [
    "a member's delivery is free from an order value",
    chargeForMember,
    [
      [99.99, 0],
      [100, 0],
      [100.01, 40],
    ],
  ],
  [
    'a parcel costs more above the base weight',
    chargeForWeight,
    [
      [900, 50],
      [1000, 50],
      [1100, 60],
    ],
  ],
  [
    'a product is free from an order value',
    (value: number) => bestFreeProductOffer(offers, value)?.id,
    [
      [99.99, 'from 50'],
      [100, 'from 100'],
      [100.01, 'from 100'],
    ],
  ],
  [
    'a coupon is valid until the end of its last day',
    (time: string) => reject({ validUpto: '2026-12-21T00:00' }, { at: at(time) }),
    [
      ['2026-12-20T23:59Z', undefined],
      ['2026-12-21T23:59Z', undefined],
      ['2026-12-22T00:00Z', 'coupon_expired'],
    ],
  ],
  [
    'a coupon can be used as often as it says',
    (usage: number) => reject({ usage }),
    [
      [4, undefined],
      [5, 'coupon_used_up'],
      [6, 'coupon_used_up'],
    ],
  ],
  [
    'a customer can use a coupon as often as it says',
    (uses: number) => reject({}, { uses }),
    [
      [1, undefined],
      [2, 'coupon_used_by_you'],
      [3, 'coupon_used_by_you'],
    ],
  ],
  [
    'a coupon without a number of uses has none, or one for each customer',
    ([field, uses]: [keyof Coupon, number]) => reject({ [field]: undefined }, { uses }),
    [
      [['qty', 0], 'coupon_used_up'],
      [['perUser', 0], undefined],
      [['perUser', 1], 'coupon_used_by_you'],
    ],
  ],
  [
    'a coupon needs a minimum order value',
    (subtotal: number) => reject({}, { subtotal }),
    [
      [99.99, 'coupon_min_amount'],
      [100, undefined],
      [100.01, undefined],
    ],
  ],
  [
    'an item has a minimum quantity',
    cartIssue,
    [
      [2, 'below-minimum-quantity'],
      [3, undefined],
      [4, undefined],
    ],
  ],
  [
    'an item has a maximum quantity',
    cartIssue,
    [
      [4, undefined],
      [5, undefined],
      [6, 'above-stock'],
    ],
  ],
  [
    'the stock limits the quantity',
    (quantity: number) => cartIssue(quantity, { totalQty: '4' }),
    [
      [3, undefined],
      [4, undefined],
      [5, 'above-stock'],
    ],
  ],
  [
    'an order has a minimum amount',
    (minOrderAmount: number) => cartIssue(4, {}, { minOrderAmount }),
    [
      [39.99, undefined],
      [40, undefined],
      [40.01, 'order-too-small'],
    ],
  ],
  [
    'an order has a maximum amount',
    (maxOrderAmount: number) => cartIssue(4, {}, { maxOrderAmount }),
    [
      [39.99, 'order-too-large'],
      [40, undefined],
      [40.01, undefined],
    ],
  ],
  [
    'a membership lasts until its last moment',
    isMemberAt,
    [
      ['2026-12-21T11:59:59Z', true],
      ['2026-12-21T12:00:00Z', true],
      ['2026-12-21T12:00:01Z', false],
    ],
  ],
  [
    'cashback needs a minimum order value',
    (total: number) => usableCashback(total, 30, { minOrderAmnt: 100, maxWalletAmntPerOrder: 50 }),
    [
      [99.99, 0],
      [100, 30],
      [100.01, 30],
    ],
  ],
  [
    'the wallet pays at most the whole order',
    fromWallet,
    [
      [99.99, 99.99],
      [100, 100],
      [100.01, 0],
    ],
  ],
  [
    'an order is paid with its full price',
    isPaidWith,
    [
      [99.99, false],
      [100, true],
      [100.01, true],
    ],
  ],
  [
    'a membership can cost nothing, but not less',
    isPlanOffered,
    [
      [-0.01, false],
      [0, true],
      [0.01, true],
    ],
  ],
  [
    'a percentage for the referrer is at most 100',
    (referrerCashbackPercent: number) =>
      referrerReward({ ...referral, referrerCashbackType: 'percentage', referrerCashbackPercent }, 50),
    [
      [99, 49.5],
      [100, 50],
      [101, 0],
    ],
  ],
  [
    'staff can lower the pieces of a paid order, but not raise them',
    (pieces: number) =>
      exceedsMaxPieces(
        {
          products: [{ ...line, totalPieces: 12 }],
          payment: { completed: true, mode: 'wallet', details: null },
        },
        { 0: pieces },
      ),
    [
      [11, false],
      [12, false],
      [13, true],
    ],
  ],
])('%s', (_, apply, cases) => expect(cases.map(([value]) => [value, apply(value as never)])).toEqual(cases));
