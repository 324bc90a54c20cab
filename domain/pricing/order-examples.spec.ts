import { expect, it } from 'vitest';
import { createCartItem } from '../cart/create-cart-item.ts';
import { refreshCartItem } from '../cart/refresh-cart-item.ts';
import type { WithId } from '../cloud/values.ts';
import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { QuotedAmounts } from '../order/order-quote.ts';
import type { Product } from '../product/product.ts';
import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { amountsToPay } from './amounts-to-pay.ts';
import type { PricingContext } from './pricing-context.ts';
import { couponDiscount } from './coupon-discount.ts';
import { deliveryTerms } from './delivery-charge.ts';
import { lineTax } from './line-amounts.ts';
import { orderTotals } from './order-totals.ts';

const pricing: PricingContext = {
  uid: 'asha',
  isRetailer: false,
  RFQFeature: true,
  at: new Date('2026-12-21T12:00:00+05:30'),
  timeZone: 'Asia/Kolkata',
};
const deal = (discount: number) => ({
  isAllowed: true,
  discount,
  start: { date: '2026-12-20T00:00:00', time: '2026-12-20T08:00:00' },
  end: { date: '2026-12-22T00:00:00', time: '2026-12-20T20:00:00' },
});
const product = (id: string, fields: Partial<Product>): WithId<Product> => ({
  ...{ id, prodName: id, nameToSearch: id, prodDesc: '', discount: 0, categories: [], brands: [] },
  ...{ prodPrice: null, discountedPrice: null, createdAt: pricing.at, sortedAt: pricing.at },
  ...fields,
});

function line(item: WithId<Product>, quantity: number): OrderLine {
  const added = createCartItem(item, { quantity, entry: item.priceList?.[0] }, pricing);
  const refreshed = refreshCartItem(added, item, pricing, true);
  return { ...refreshed, gstObj: lineTax(refreshed, true) };
}

function quote(
  lines: OrderLine[],
  settings: Partial<DeliverySettings>,
  extraCharge?: PaymentExtraCharge,
): QuotedAmounts {
  const { charge, freeFrom } = deliveryTerms(settings, '682001', lines);
  const { deliveryCost, ...totals } = orderTotals(lines, {
    isTaxed: true,
    extraCharge,
    deliveryCharge: charge,
    freeDeliveryFrom: freeFrom,
    deliveryTaxRate: 18,
  });
  const delivery = { deliveryCost, status: 'deliverable' as const, freeDeliveryAmount: freeFrom };
  return { products: lines, delivery, ...totals };
}

it('prices a discounted pack and a product with an active deal', () => {
  const eggs = product('eggs', {
    isPriceList: true,
    variantType: 'pieces',
    priceList: [{ weight: '6', price: 10, discountedPrice: 9.5, totalQuantity: '' }],
    gst: 5,
  });
  const oil = product('oil', { prodPrice: 199.99, discountedPrice: 199.99, gst: 12, deal: deal(15) });
  const lines = [line(eggs, 2), line(oil, 3)];
  expect(lines.map(({ price, mrpPrice }) => [price, mrpPrice])).toEqual([
    [57, 60],
    [169.9915, 199.99],
  ]);
  // The products cost 623.97.
  expect(quote(lines, { defaultDeliveryAmt: '40', freeDeliveryAmt: '623.97' }).totalPayable).toBe(623.97);
  expect(quote(lines, { defaultDeliveryAmt: '40', freeDeliveryAmt: '623.98' })).toMatchObject({
    totalMrp: 719.97,
    discountOnMrp: 96,
    totalGst: 66.17,
    totalPayable: 663.97,
  });
});

it('prices slabs, extra charges, exclusive tax and a coupon', () => {
  const a = product('a', {
    prodPrice: 110,
    gst: 18,
    priceSlabs: { active: true, singleSlabs: [{ qty: [10, 50], price: 90, mrp: 110 }] },
    extraCharges: { active: true, charge: 15, chargeAllQty: true },
  });
  const b = product('b', { prodPrice: 250, gst: 12, extraCharges: { active: true, charge: 20 } });
  const c = product('c', { prodPrice: 99.5, gst: 5, gstExclusive: true });
  const lines = [line(a, 12), line(b, 3), line(c, 2)];
  expect(lines.map(({ price }) => price)).toEqual([90, 256.6666666666667, 99.5]);

  const priced = quote(
    lines,
    { deliveryPincodes: [{ pincode: '682001', cost: '60', freeDeliveryAmnt: 5000 }] },
    { charge: 25, type: 'flat', chargeName: 'Packing', maxCharge: 0 },
  );
  expect(priced).toMatchObject({
    totalMrp: 2298.95,
    discountOnMrp: 240,
    extraCharge: 25,
    totalGst: 266.35,
    totalPayable: 2143.95,
  });

  const coupon = couponDiscount(
    { type: 'percentage', amount: 10, maxDiscount: 150, notApplicableProducts: [] },
    lines,
    true,
  );
  expect(coupon.total).toBe(150);
  expect(coupon.lines.map(({ couponDiscount = 0 }) => Number(couponDiscount.toFixed(4)))).toEqual([
    78.6809, 56.0966, 15.2226,
  ]);
  const details = {
    ...{ totalCouponDiscount: 150, totalGst: 247.61, totalAmountToPaid: 1993.95 },
    products: coupon.lines,
  };
  expect(amountsToPay({ quote: priced, isTaxed: true, coupon: details })).toMatchObject({
    couponDiscount: 150,
    delivery: 60,
    defaultGst: 247.61,
    totalAmountToPaid: 1993.95,
  });
});

it.each([
  ['gives a member 10% off, up to 50', { membership: { discount: 10, maxDiscount: 50 } }, 30, 310, 18.96],
  [
    'gives a member free delivery at the threshold',
    { membership: { isDeliveryFree: true, deliveryFreeAmount: 300 } },
    0,
    300,
    14.29,
  ],
  [
    'charges a member delivery below the threshold',
    { membership: { isDeliveryFree: true, deliveryFreeAmount: 300.01 } },
    0,
    340,
    20.39,
  ],
  ['gives a member at most 100% off', { membership: { discount: 250 } }, 300, 40, 6.1],
  ['ignores a negative member discount', { membership: { discount: -10, maxDiscount: -5 } }, 0, 340, 20.39],
  ['charges pickup instead of delivery', { pickupCharges: 15, membership: { discount: 10 } }, 30, 285, 15.15],
])(
  '%s, and counts the tax in what is charged',
  (_, choices, membershipDiscount, totalAmountToPaid, defaultGst) => {
    const tea = product('tea', { prodPrice: 150, gst: 5 });
    const priced = quote([line(tea, 2)], { defaultDeliveryAmt: '40', freeDeliveryAmt: '' });
    expect(amountsToPay({ quote: priced, isTaxed: true, ...choices })).toMatchObject({
      membershipDiscount,
      totalAmountToPaid,
      defaultGst,
    });
  },
);

it.each([
  ['applies a deal to the list price, not the discounted price', {}, 180],
  ['prefers the retailer discount to a deal', { isRetailer: true }, 170],
  ['ends a deal exactly at its end time', { at: new Date('2026-12-22T20:00:00+05:30') }, 190],
])('%s', (_, overrides, price) => {
  const rice = product('rice', { prodPrice: 200, discountedPrice: 190, retailDiscount: 15, deal: deal(10) });
  expect(createCartItem(rice, {}, { ...pricing, ...overrides }).price).toBe(price);
});

it.each([
  ['is 0', 0],
  ['is per piece', 12],
])("takes a deal off the slab's price when the slab's list price %s", (_, mrp) => {
  const eggs = product('eggs', {
    isPriceList: true,
    variantType: 'pieces',
    priceList: [{ weight: '12', price: 12, discountedPrice: null, totalQuantity: '' }],
    priceSlabs: { active: true, variantSlabs: { 12: [{ qty: [1, 5], price: 10, mrp }] } },
    deal: deal(20),
  });
  expect(line(eggs, 1)).toMatchObject({ price: 96, mrpPrice: 120 });
});

it('prices a pack without slabs, whatever its name', () => {
  const pepper = product('pepper', {
    isPriceList: true,
    priceList: [{ weight: 'constructor', price: 120, discountedPrice: 110, totalQuantity: '' }],
    priceSlabs: { active: true, variantSlabs: { '1 kg': [{ qty: [1, 5], price: 900, mrp: 1000 }] } },
  });
  expect(line(pepper, 1)).toMatchObject({ price: 110, mrpPrice: 120 });
});

it('keeps the price of a slab that is lower than the deal', () => {
  const singleSlabs = [{ qty: [10, 99], price: 44, mrp: 55 }] as const;
  const croissant = product('croissant', {
    prodPrice: 55,
    priceSlabs: { active: true, singleSlabs },
    deal: deal(5),
  });
  expect([line(croissant, 9).price, line(croissant, 10).price]).toEqual([52.25, 44]);
});
