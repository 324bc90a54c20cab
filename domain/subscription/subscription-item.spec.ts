import { expect, it } from 'vitest';
import type { PriceListEntry, Product } from '../product/product.ts';
import { createSubscriptionItem, refreshSubscriptionItem } from './subscription-item.ts';
import { createPlan } from './subscription-plan.ts';
import type { SubscriptionSettings } from './subscription-settings.ts';

const range = { min: 2, max: 8 };
const settings: SubscriptionSettings = {
  isActive: true,
  isCashAllowed: true,
  dailyDeliveries: range,
  weeklyDeliveries: range,
  monthlyDeliveries: range,
};
const terms = { isAllowed: true, dailyDiscount: 20, weeklyDiscount: 10, monthlyDiscount: 0 };
const curd = {
  id: 'curd',
  prodName: 'Curd',
  prodDesc: 'Thick',
  isPriceList: true,
  priceList: [{ weight: '400 g', price: 50, discountedPrice: 30, totalQuantity: '' }],
  subscription: terms,
} as Partial<Product> as Product & { id: string };
const plan = {
  ...createPlan({ type: 'weekly', length: 4, qtyPerDay: 2, deliveryDays: ['Monday', 'Thursday'] }),
  product: { variantValue: '400 g' },
};
const pricing = {
  uid: 'asha',
  isRetailer: false,
  RFQFeature: true,
  at: new Date(),
  timeZone: 'Asia/Kolkata',
};
const regular = { priceList: [{ ...curd.priceList![0]!, discountedPrice: null }] };
const item = createSubscriptionItem({ ...curd, ...regular }, plan, settings, pricing);

it('prices a plan from the list price and the discount of its type', () => {
  expect(item).toMatchObject({ name: 'Curd (400 g)', quantity: 16, price: 45, mrpPrice: 50, status: true });
});

const slabFrom = (from: number): Partial<Product> => ({
  priceSlabs: { active: true, variantSlabs: { '400 g': [{ qty: [from, 99], price: 20, mrp: 50 }] } },
});
const allYear = {
  start: { date: '2000-01-01', time: '00:00' },
  end: { date: '2999-01-01', time: '00:00' },
};
const deal = { deal: { isAllowed: true, discount: 90, ...allYear } };

it.each<[string, Partial<Product>, price: number]>([
  ['the discount of its type', regular, 45],
  ["the product's own discount", {}, 30],
  ["a retailer's discount", { ...regular, retailDiscount: 40 }, 30],
  ['the price slab of one delivery', { ...regular, ...slabFrom(2) }, 20],
  ['no price slab of all deliveries together', { ...regular, ...slabFrom(3) }, 45],
  ['no deal, which ends before the subscription', { ...regular, ...deal }, 45],
])('charges the lowest price of the pack: %s', (_, product, price) => {
  const retailer = { ...pricing, isRetailer: true };
  expect(createSubscriptionItem({ ...curd, ...product }, plan, settings, retailer)).toMatchObject({
    price,
    mrpPrice: 50,
  });
});

it.each<[string, Partial<Product>, price: number]>([
  ['with the extra charge', regular, 50],
  ['at the price slab, which replaces the extra charge', { ...regular, ...slabFrom(2) }, 20],
  ['with a discount on the extra charge, too', { ...regular, retailDiscount: 40 }, 33],
])('costs no more per delivery at checkout than buying once: %s', (_, fields, price) => {
  const product = { ...curd, ...fields, extraCharges: { active: true, charge: 5, chargeAllQty: true } };
  const retailer = { ...pricing, isRetailer: true };
  expect(refreshSubscriptionItem(item, product, settings, retailer, true).price).toBe(price);
});

it('follows the new name of the pack', () => {
  const renamed = { ...curd.priceList![0]!, weight: '0.4 kg', formerNames: ['400 g'] };
  expect(refreshSubscriptionItem(item, { ...curd, priceList: [renamed] }, settings, pricing)).toMatchObject({
    name: 'Curd (0.4 kg)',
    subData: { product: { variantValue: '0.4 kg' } },
    status: true,
  });
});

const unpriced = { weight: '400 g', totalQuantity: '' } as PriceListEntry;
it.each<[string, Partial<Product>, Partial<SubscriptionSettings>]>([
  ['subscriptions are turned off', {}, { isActive: false }],
  ['the plan has become too long', {}, { weeklyDeliveries: { min: 1, max: 3 } }],
  ['the product no longer allows it', { subscription: { ...terms, isAllowed: false } }, {}],
  ['the product is hidden', { status: false }, {}],
  ['the pack was removed', { priceList: [] }, {}],
  ['the pack has no price', { priceList: [unpriced] }, {}],
  ['the pack has only a price for quantities', { priceList: [unpriced], ...slabFrom(1) }, {}],
  ['the product no longer has packs', { isPriceList: false, prodPrice: 5 }, {}],
])('marks a line as unavailable when %s', (_, product, changes) => {
  expect(
    refreshSubscriptionItem(item, { ...curd, ...product }, { ...settings, ...changes }, pricing).status,
  ).toBe(false);
});
