import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import { refreshCartItem } from '#domain/cart/refresh-cart-item';
import type { Coupon } from '#domain/coupon/coupon';
import { scheduledDates } from '#domain/delivery/delivery-dates';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { Order } from '#domain/order/order';
import type { PriceListEntry, Product } from '#domain/product/product';
import type { AnyPath } from '#domain/cloud/document-types';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { SubscriptionPlan } from '#domain/subscription/subscription-plan';
import { toShopTime } from '#domain/time/shop-clock';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { startTestServer } from '#backend/testing/start-test-server';
import { deleteExpiredQuotes } from './quotes.ts';
import { TestShopper, homeAddress, type OrderInput } from '../testing/test-shopper.ts';

const server = await startTestServer();
const { store } = server.backend;
const { client, user: asha } = await server.signIn('+919000000001');
const checkout = new TestShopper(client, asha.uid);

// The tests together place more orders than a customer may in an hour.
beforeEach(() =>
  store.transaction(async tx => {
    for (const { id } of await tx.list('rateLimits')) await tx.delete(`rateLimits/${id}`);
  }),
);

const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));
const set = (path: string, data: object) => store.transaction(tx => tx.set(path as AnyPath, data));

const tomorrow = new Date(Date.now() + 24 * 60 * 60_000).toISOString();
const yesterday = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
const deal = (discount: number): Product['deal'] => ({
  isAllowed: true,
  discount,
  start: { date: yesterday, time: yesterday },
  end: { date: tomorrow, time: tomorrow },
});
const pieces = { isPriceList: true, variantType: 'pieces' };
const catalog: Record<string, Partial<Product>> = {
  tea: { prodPrice: 150, gst: 5, shippingWeight: 400, retailDiscount: 15 },
  rice: { prodPrice: 200, discountedPrice: 190, deal: deal(10), gst: 5 },
  eggs: {
    ...pieces,
    priceList: [{ weight: '6', price: 10, discountedPrice: 9.5, totalQuantity: '' }],
    gst: 5,
  },
  oil: { prodPrice: 199.99, gst: 12, deal: deal(15) },
  nuts: {
    prodPrice: 110,
    gst: 18,
    priceSlabs: { active: true, singleSlabs: [{ qty: [10, 50], price: 90, mrp: 110 }] },
    extraCharges: { active: true, charge: 15, chargeAllQty: true },
  },
  lamp: { prodPrice: 250, gst: 12, extraCharges: { active: true, charge: 20 }, deal: deal(10) },
  soap: { prodPrice: 99.5, gst: 5, gstExclusive: true },
  third: { prodPrice: 33.33, gst: 18, gstExclusive: true, deal: deal(7.5) },
  milk: {
    prodPrice: 30,
    subscription: { isAllowed: true, dailyDiscount: 10, weeklyDiscount: 0, monthlyDiscount: 0 },
  },
  imported: {},
  bespoke: { productType: 'quotation', prodPrice: 500, minQty: 10 },
  last: { prodPrice: 10, productQty: '1', stopWhenNoQty: true },
  honey: { prodPrice: 10, maxQty: 2 },
  water: {
    prodPrice: null,
    isPriceList: true,
    priceList: [
      { weight: '1 l', price: 20, discountedPrice: null, totalQuantity: '' },
      { weight: '20 l', price: 90, discountedPrice: null, totalQuantity: '' },
      { weight: '3 l', totalQuantity: '' } as PriceListEntry,
    ],
    subscription: { isAllowed: true, dailyDiscount: 10, weeklyDiscount: 0, monthlyDiscount: 0 },
  },
};
for (const [id, fields] of Object.entries(catalog))
  await set(`products/${id}`, {
    prodName: id,
    prodDesc: '',
    categories: [],
    brands: [],
    discount: 0,
    ...fields,
  });

const delivery: Partial<DeliverySettings> = {
  isAllowAllPincodes: true,
  defaultDeliveryAmt: '40',
  freeDeliveryAmt: '1000',
  isStorePickup: true,
  storePickupCharges: '12.50',
};
const street = town.streets[0]!;
const shopAddress = { address: 'Market Road', ...housePosition(street, 1) };
const membership: MembershipSettings = {
  ...{
    active: true,
    name: 'Gold',
    discount: 10,
    maxDiscount: 50,
    isDeliveryFree: true,
    deliveryFreeAmount: 300,
  },
  plans: [{ months: 12, price: 500, discountedPrice: 400 }],
};
const coupon: Omit<Coupon, 'createdAt'> = {
  ...{ name: 'TEN', qty: 50, usage: 0, perUser: 50, minOrderAmount: 0, type: 'percentage', amount: 10 },
  ...{ maxDiscount: 150, validUpto: '2999-12-31', notApplicableProducts: [] },
};
const plan = {
  name: 'Gold',
  quantity: 1,
  orderType: 'membership',
  membershipSettings: { plan: { months: 12 } },
};
const milkPlan: SubscriptionPlan = {
  ...{ type: 'daily', qtyPerDay: 2, totalDeliveries: 20, deliveryDays: [], deliveryDates: [] },
  ...{ totalWeeks: 0, totalMonths: 0 },
};
const subscription = {
  productId: 'milk',
  quantity: 20,
  orderType: 'subscription',
  subData: milkPlan,
} as const;

const waterPlan = (variantValue?: string) => ({
  ...subscription,
  productId: 'water',
  subData: { ...milkPlan, product: { variantValue } },
});

interface Settings {
  delivery?: Partial<DeliverySettings>;
  payment?: PaymentInfo;
  store?: Partial<StoreSettings>;
  user?: object;
}

async function applySettings({
  delivery: deliveryOverrides,
  payment,
  store: storeOverrides,
  user,
}: Settings): Promise<void> {
  await set('features/delivery', { ...delivery, ...deliveryOverrides });
  await set('payment/info', { defaultGst: '18', ...payment });
  await set('settings/store', { storeAddress: shopAddress, welcomeMsg: '', ...storeOverrides });
  await set('settings/environment', {
    priceForRetail: true,
    membership: true,
    subscriptionFeature: true,
    RFQFeature: true,
  });
  await set('features/membership', membership);
  const range = { min: 1, max: 30 };
  const ranges = { dailyDeliveries: range, weeklyDeliveries: range, monthlyDeliveries: range };
  await set('settings/subscription', { isActive: true, isCashAllowed: true, ...ranges });
  await set('features/coupons/codes/ten', { ...coupon, createdAt: new Date() });
  await set('features/coupons/codes/flat', {
    ...coupon,
    name: 'FLAT',
    type: 'flat',
    amount: 75,
    createdAt: new Date(),
  });
  await merge(`users/${asha.uid}`, { name: 'Asha', subRole: '', membership: { isMember: false }, ...user });
}

const packing = { chargeName: 'Packing', charge: 25, type: 'flat', maxCharge: 0 };
const member = { membership: { isMember: true, planConfig: { ...membership, validTill: tomorrow } } };
const expiredMember = { membership: { isMember: true, planConfig: { ...membership, validTill: yesterday } } };
const oddPincodeAddress = { ...homeAddress, pincode: '६८२ 001' };
const distantAddress = { ...homeAddress, address: `5, ${town.streets[9]!.name}` };

it.each<[what: string, input: OrderInput, total: number, settings?: Settings]>([
  ['one product, with delivery', { items: [['tea', 2]] }, 340],
  ['free delivery above the threshold', { items: [['tea', 7]] }, 1050],
  ['a deal off the list price', { items: [['rice', 1]] }, 220],
  [
    'a pack of pieces and a deal',
    {
      items: [
        ['eggs', 2, '6'],
        ['oil', 3],
      ],
    },
    663.97,
  ],
  ['the retailer discount', { items: [['tea', 2]] }, 295, { user: { subRole: 'retailer' } }],
  ['a bulk price, which waives the extra charge', { items: [['nuts', 12]] }, 1080],
  ['an extra charge per unit', { items: [['nuts', 2]] }, 290],
  ['one extra charge for the line, with a deal', { items: [['lamp', 3]] }, 733],
  ['exclusive tax', { items: [['soap', 2]] }, 248.95],
  [
    'exclusive tax while GST is turned off',
    { items: [['soap', 2]] },
    239,
    { payment: { isGstApplicable: false } },
  ],
  [
    'amounts that need rounding',
    {
      items: [
        ['third', 7],
        ['oil', 3],
      ],
    },
    804.63,
  ],
  [
    'charges, slabs, a coupon and a pincode-specific delivery charge',
    {
      items: [
        ['nuts', 12],
        ['lamp', 3],
        ['soap', 2],
      ],
      coupon: 'TEN',
    },
    1916.95,
    {
      store: { extraCharge: packing },
      delivery: { deliveryPincodes: [{ pincode: '682001', cost: '60', freeDeliveryAmnt: 5000 }] },
    },
  ],
  ['a coupon', { items: [['tea', 2]], coupon: 'TEN' }, 310],
  ['a coupon with a fixed value', { items: [['tea', 2]], coupon: 'FLAT' }, 265],
  ["a member's discount and free delivery", { items: [['tea', 2]] }, 270, { user: member }],
  ['an expired membership', { items: [['tea', 2]] }, 340, { user: expiredMember }],
  ["a member's discount after a coupon", { items: [['tea', 4]], coupon: 'FLAT' }, 475, { user: member }],
  ['a membership alone', { lines: [plan as Partial<CartItem>] }, 400, { store: { extraCharge: packing } }],
  [
    "a member's second membership below the minimum amount",
    { lines: [plan as Partial<CartItem>] },
    360,
    { user: member, payment: { minOrderAmount: '500' } },
  ],
  [
    'a membership that applies to the same order',
    { lines: [plan as Partial<CartItem>], items: [['tea', 2]] },
    670,
  ],
  ['a subscription', { lines: [subscription] }, 580],
  ['a subscription with a coupon', { lines: [subscription], coupon: 'TEN' }, 526],
  ['a subscription to a pack', { lines: [waterPlan('20 l')] }, 1620],
  [
    'a pincode written with Devanagari digits and a space',
    { items: [['tea', 2]], address: oddPincodeAddress },
    390,
    { delivery: { deliveryPincodes: [{ pincode: '682001', cost: '90' }] } },
  ],
  ['pickup', { items: [['tea', 2]], pickupCharges: 12.5 }, 312.5],
  [
    'pickup with a coupon and exclusive tax',
    { items: [['soap', 2]], pickupCharges: 12.5, coupon: 'TEN' },
    200.55,
  ],
  [
    'pickup by a customer from outside the delivery area',
    { items: [['tea', 2]], pickupCharges: 12.5 },
    312.5,
    { delivery: { isAllowAllPincodes: false } },
  ],
  [
    "pickup below the pincode's minimum",
    { items: [['tea', 2]], pickupCharges: 12.5 },
    312.5,
    { delivery: { deliveryPincodes: [{ pincode: '682001', minAmnt: 500 }] } },
  ],
  ['a custom delivery option', { items: [['tea', 1]], option: 'Express' }, 240],
  [
    'a charge by weight',
    { items: [['tea', 2]] },
    365,
    { delivery: { deliveryByWeight: { active: true, baseCost: 50, baseWeight: 500, cost: 5 } } },
  ],
  [
    'a charge by distance, with its limit',
    { items: [['tea', 2]], address: distantAddress },
    330,
    { delivery: { isKmBasedDelivery: true, chargesPerKm: '100', maxDeliveryOfKm: '30' } },
  ],
])('accepts an order with %s, at the total that the app shows', async (_, input, total, settings = {}) => {
  await applySettings(settings);
  await set('features/delivery/custom/Express', { isAllowAllPincodes: true, defaultDeliveryAmt: '90' });
  const order = await checkout.order(input);
  expect(order.totalAmountToPaid).toBe(total);
  const { id: __, ...stored } = await checkout.place(order);
  expect(stored).toMatchObject({ totalAmountToPaid: total, status: 'Pending', orderId: expect.any(Number) });

  const { totalMrp, discountOnMrp, couponDiscount, membershipDiscount, delivery = 0 } = stored;
  const charges = (stored.extraChargeOnOrder?.charge ?? 0) + delivery + (stored.storePickupObj.charges ?? 0);
  const sum = totalMrp - discountOnMrp - couponDiscount - membershipDiscount + charges;
  expect(sum).toBeCloseTo(total, 6);
});

it('delivers as chosen, although another device has calculated the same cart with another option since', async () => {
  await applySettings({});
  await set('features/delivery/custom/Express', { isAllowAllPincodes: true, defaultDeliveryAmt: '90' });
  const express = await checkout.order({ items: [['tea', 1]], option: 'Express' });
  const standard = await checkout.order({ items: [['tea', 1]] });
  expect(await checkout.place(express)).toMatchObject({ deliveryOption: 'Express', totalAmountToPaid: 240 });
  expect((await checkout.place(standard)).deliveryOption).toBeUndefined();
});

it('sends the agent to the place that the distance was charged for, whatever position the client sends', async () => {
  const position = { lat: 28.6, lng: 77.2 };
  const input = { items: [['tea', 2]], address: { ...distantAddress, ...position } } as const;
  await applySettings({});
  expect((await checkout.place(await checkout.order(input))).deliveryLatLng).toEqual(position);
  await applySettings({ delivery: { isKmBasedDelivery: true, chargesPerKm: '10' } });
  const { address, deliveryLatLng } = await checkout.place(await checkout.order(input));
  expect([address.lat, address.lng, deliveryLatLng]).toEqual([null, null, undefined]);
});

it.each<[what: string, input: OrderInput, settings?: Settings]>([
  ['a pickup', { items: [['tea', 1]], pickupCharges: 12.5 }],
  ['free delivery', { items: [['tea', 7]] }],
  ["a member's free delivery", { items: [['tea', 2]] }, { user: member }],
  ['a membership alone', { lines: [plan as Partial<CartItem>] }],
])('accepts %s although the distance to the address cannot be had', async (what, input, settings) => {
  await applySettings({ delivery: { isKmBasedDelivery: true, chargesPerKm: '100' }, ...settings });
  const address = { ...distantAddress, address: `${distantAddress.address}, ${what}` };
  const place = async (order: OrderInput) => checkout.place(await checkout.order({ ...order, address }));
  const distances = vi.spyOn(server.backend.maps, 'distances').mockRejectedValue(new Error('No response'));
  await expect(place({ items: [['tea', 1]] })).rejects.toMatchObject({ message: 'not-deliverable' });
  distances.mockResolvedValue([undefined]); // no road leads there
  await expect(place({ items: [['tea', 1]] })).rejects.toMatchObject({ message: 'not-deliverable' });
  await expect(place(input)).resolves.toMatchObject({ delivery: 0 });
  distances.mockRestore();
});

it.each<[what: string, fields: (order: Order) => Partial<Order>]>([
  ['a different total', ({ totalAmountToPaid }) => ({ totalAmountToPaid: totalAmountToPaid - 0.02 })],
  ["another user's id", () => ({ userId: 'ravi' })],
  ['fewer lines than were priced', ({ products }) => ({ products: products.slice(1) })],
  ['a coupon that is not in its total', () => ({ couponId: 'flat' })],
  ['an unknown free-product offer', () => ({ freeProductsAdded: ['offer'] })],
  ['an unavailable delivery date', () => ({ scheduledDate: new Date() })],
  ['instant delivery that is not offered', () => ({ instantDelivery: { selected: true, time: '1 hr' } })],
  ['a different address than the quote', () => ({ address: { ...homeAddress, pincode: '110001' } })],
  [
    'a different state, where delivery options may differ',
    () => ({ address: { ...homeAddress, stateCode: '07' } }),
  ],
  ['auto-confirmation while it is turned off', () => ({ autoConfirmOrder: true })],
  [
    "another order's documents",
    () => ({ uploadedDoc: { name: 'x', uploads: [{ url: '/files/orders/o1/uploadedDoc/a.png' }] } }),
  ],
])('rejects an order with %s', async (_, fields) => {
  await applySettings({});
  const order = await checkout.order({
    items: [
      ['tea', 2],
      ['soap', 1],
    ],
  });
  await expect(checkout.place({ ...order, ...fields(order) })).rejects.toMatchObject({
    code: expect.stringMatching('invalid|denied'),
  });
  await expect(checkout.place(order)).resolves.toMatchObject({ status: 'Pending' });
});

const paymentSplit = (walletAmount: number, cashbackAmount: number, online?: number) => ({
  ...{ autoConfirmOrder: true, walletAmount, cashbackAmount },
  partialPayment: { status: online !== undefined, cod: 0, online: { amount: online ?? 0, completed: true } },
});
it.each<[what: string, sent: Partial<Order>, expected?: Partial<Order>]>([
  ['the full wallet balance', paymentSplit(30, 50), { walletAmount: 30, cashbackAmount: 50 }],
  ['more than the wallet balance', paymentSplit(30.01, 0)],
  ['more cashback than the per-order limit', paymentSplit(0, 50.01)],
  [
    'a partial payment, which is recalculated from the settings',
    paymentSplit(30, 50, 0.01),
    { partialPayment: { status: true, cod: 78, online: { amount: 182, completed: false } } },
  ],
])('validates the payment split of an auto-confirmed order with %s', async (_, fields, expected) => {
  const wallet = { balance: 30, cashback: 200 };
  await applySettings({ payment: { autoConfirmOrder: true, codPercentage: 30 }, user: { wallet } });
  await set('settings/wallet', { minOrderAmnt: 300, maxWalletAmntPerOrder: 50 });
  const placed = checkout.place(await checkout.order({ items: [['tea', 2]], fields }));
  if (expected) expect(await placed).toMatchObject(expected);
  else await expect(placed).rejects.toMatchObject({ message: 'order-changed' });
});

it('rejects instant delivery combined with store pickup, or on a day that staff have closed', async () => {
  await applySettings({ delivery: { estimatedTime: '0:1:0', instantDelivery: { isActive: true, time: 2 } } });
  const fields = { instantDelivery: { selected: true } };
  const input = { items: [['tea', 1] as const], fields };
  await expect(checkout.place(await checkout.order({ ...input, pickupCharges: 12.5 }))).rejects.toMatchObject(
    {
      message: 'order-changed',
    },
  );
  expect((await checkout.place(await checkout.order(input))).instantDelivery.time).toBe('2 hrs');

  const today = `features/delivery/manageSlots/${slotsDocumentId(new Date(), 'Asia/Kolkata')}` as const;
  onTestFinished(() => store.transaction(tx => tx.delete(today)));
  await set(today, { slots: [{ start: '09:00 AM', end: '12:00 PM', active: false, orderCreated: 0 }] });
  await expect(checkout.place(await checkout.order(input))).rejects.toThrow('delivery-time-taken');
});

it('rejects instant delivery outside the delivery times', async () => {
  const isMorning = toShopTime(new Date(), 'Asia/Kolkata').time < '12:00';
  const [start, end] = isMorning ? ['04:00 PM', '07:00 PM'] : ['09:00 AM', '11:00 AM'];
  const instant = { estimatedTime: '0:1:0', instantDelivery: { isActive: true, time: 2 } };
  await applySettings({ delivery: { ...instant, timeSchedules: [{ start, end }] } });
  const { client, user } = await server.signIn('+919000000090');
  await merge(`users/${user.uid}`, { name: 'Nila' });
  const shopper = new TestShopper(client, user.uid);
  const order = await shopper.order({ items: [['tea', 1]], fields: { instantDelivery: { selected: true } } });
  await expect(shopper.place(order)).rejects.toThrow('delivery-time-taken');
});

it('promises no delivery time for a membership', async () => {
  await applySettings({ delivery: { estimatedTime: '0:1:0', instantDelivery: { isActive: true, time: 2 } } });
  const { client, user } = await server.signIn('+919000000089');
  await merge(`users/${user.uid}`, { name: 'Mia', role: 'user' });
  const shopper = new TestShopper(client, user.uid);
  const membership = { orderType: 'membership', quantity: 1, membershipSettings: { plan: { months: 12 } } };
  for (const fields of [{ instantDelivery: { selected: true } }, { estimatedDeliveryTime: 'Monday' }]) {
    const input = { lines: [membership], fields } as OrderInput;
    expect(await shopper.place(await shopper.order(input))).toMatchObject({
      instantDelivery: { selected: false },
      estimatedDeliveryTime: '',
    });
  }
});

it('delivers to an address without a pincode only if it has no prices by pincode', async () => {
  const { client, user } = await server.signIn('+919000000012');
  const shopper = new TestShopper(client, user.uid);
  await merge(`users/${user.uid}`, { name: 'Latifa' });
  const order = () => shopper.order({ items: [['tea', 1]], address: { ...homeAddress, pincode: '' } });
  await applySettings({ delivery: { isAllowAllPincodes: true, deliveryPincodes: [] } });
  await shopper.place(await order());
  await applySettings({ delivery: { deliveryPincodes: [{ pincode: '682001', cost: '90' }] } });
  await expect(shopper.place(await order())).rejects.toMatchObject({ message: 'no-pincode' });
});

it('rejects an order whose quote has expired', async () => {
  await applySettings({});
  const order = await checkout.order({ items: [['tea', 3]] });
  for (const { id } of await store.list('quotes')) await merge(`quotes/${id}`, { at: new Date(yesterday) });
  await expect(checkout.place(order)).rejects.toMatchObject({ message: 'order-changed' });
});

it('deletes the expired quotes of customers who never come back', async () => {
  await checkout.order({ items: [['tea', 1]] });
  const [expired] = await store.list('quotes');
  await checkout.order({ items: [['tea', 2]] });
  await merge(`quotes/${expired!.id}`, { at: new Date(yesterday) });
  const count = (await store.list('quotes')).length;
  await deleteExpiredQuotes.work(null, server.backend);
  expect(await store.read(`quotes/${expired!.id}`)).toBeUndefined();
  expect((await store.list('quotes')).length).toBeGreaterThan(0);
  expect((await store.list('quotes')).length).toBeLessThan(count);
});

it('keeps an expired quote that a customer requests again while it is being deleted', async () => {
  await applySettings({});
  const requestQuote = () => checkout.order({ items: [['tea', 3]] });
  await requestQuote();
  for (const { id } of await store.list('quotes')) await merge(`quotes/${id}`, { at: new Date(yesterday) });
  const list = store.list.bind(store);
  const spy = vi.spyOn(store, 'list').mockImplementationOnce(async (...query) => {
    const expired = await list(...query);
    await requestQuote();
    return expired;
  });
  onTestFinished(() => spy.mockRestore());
  await deleteExpiredQuotes.work(null, server.backend);
  expect(await list('quotes')).toHaveLength(1);
});

const honey = { productId: 'honey', quantity: 2 };
const packOf = (weight: string) => ({ weight, variantType: 'variant', price: 0 });
it.each<[what: string, lines: Partial<CartItem>[]]>([
  ['more than the maximum quantity, split across two lines', [honey, honey]],
  ['a subscription without the required pack', [waterPlan()]],
  ['a subscription to an unknown pack', [{ ...waterPlan('5 l'), price: 0, gst: 0 }]],
  ['an absurdly large quantity', [{ productId: 'tea', quantity: 1e15 }]],
  ['two memberships', [plan, { ...plan }] as Partial<CartItem>[]],
  ['a pack without a price', [{ productId: 'water', quantity: 1, pack: packOf('3 l') }]],
  ['a subscription to a pack without a price', [waterPlan('3 l')]],
  ['a product without a price', ['tea', 'imported'].map(productId => ({ productId, quantity: 1 }))],
])('rejects %s', async (_, lines) => {
  await applySettings({});
  const placed = checkout.order({ lines }).then(order => checkout.place(order));
  await expect(placed).rejects.toMatchObject({ code: 'invalid' });
});

it('stores only the selected plan fields of a subscription', async () => {
  await applySettings({});
  const product = { variantValue: '20 l', prodName: 'Gold', prodPrice: 1 };
  const subData = { ...milkPlan, deliveryDays: ['Monday'], amountPayable: 1, product };
  const { products } = await checkout.place(
    await checkout.order({ lines: [{ ...waterPlan(), subData } as Partial<CartItem>] }),
  );
  const expected = { ...milkPlan, deliverySlot: {}, product: { variantValue: '20 l' } };
  expect(products[0]).toMatchObject({ name: 'water (20 l)', price: 81 });
  expect(products[0]!.subData).toEqual(expected);
});

it('ignores forged product, payment and contact fields', async () => {
  await applySettings({});
  const order = await checkout.order({ items: [['eggs', 2, '6']] });
  const line = order.products[0]!;
  const forged = {
    ...order,
    products: [{ ...line, name: 'Gold', price: 1, commentMsg: 'Brown ones' }],
    payment: { completed: true, mode: 'cash', details: {} },
    isPhoneVerified: true,
    ...{ invoice: { url: 'x' }, deliveryAgentId: 'me', ledger: { paid: { wallet: 1000 } } },
  } as unknown as Order;
  const stored = await checkout.place(forged);
  expect(stored).toMatchObject({
    products: [{ name: 'eggs', commentMsg: 'Brown ones', totalPieces: 12, price: 114, quantity: 2 }],
    payment: { completed: false, mode: null },
    isPhoneVerified: false,
  });
  expect(stored).not.toHaveProperty('invoice');
  expect(stored).not.toHaveProperty('deliveryAgentId');
  expect(stored.ledger).not.toHaveProperty('paid');

  // Before payment, the client refreshes the stored line against the catalog.
  const eggs = await checkout.read('products/eggs');
  const pricing = {
    uid: asha.uid,
    isRetailer: false,
    RFQFeature: true,
    at: new Date(),
    timeZone: 'Asia/Kolkata',
  };
  expect(refreshCartItem(stored.products[0]!, eggs, pricing, true).price).toBe(114);
});

it('accepts quotation products, in any quantity, only in a quotation order, and no others', async () => {
  await applySettings({});
  const order = await checkout.order({ items: [['bespoke', 3]] });
  await expect(checkout.place(order)).rejects.toMatchObject({ message: 'order-changed' });
  const quotation = { orderType: 'quotation' as const, totalAmountToPaid: 0 };
  expect(await checkout.place({ ...order, ...quotation })).toMatchObject({
    orderType: 'quotation',
    orderId: expect.any(Number),
    totalAmountToPaid: 0,
    products: [{ price: 0, quantity: 3 }],
  });
  const tea = await checkout.order({ items: [['tea', 3]] });
  await expect(checkout.place({ ...tea, ...quotation })).rejects.toMatchObject({ message: 'order-changed' });
});

it.each<[string, Partial<Product>, number]>([
  ['includes a free product that is in stock', { productQty: '3' }, 1],
  ['leaves out a free product that is switched off', { status: false }, 0],
  ['leaves out a free product whose last pieces are being bought', { productQty: '2' }, 0],
])('%s', async (_, fields, count) => {
  await applySettings({});
  await set('products/gift', {
    prodName: 'gift',
    prodDesc: '',
    prodPrice: 10,
    stopWhenNoQty: true,
    ...fields,
  });
  await set('settings/freeProductsLimit', { active: true });
  const offer = {
    active: true,
    orderAmount: 10,
    perUser: 9,
    product: { id: 'gift', type: 'single', variant: '' },
  };
  await set('settings/freeProductsLimit/limits/gift', offer);
  const items = [[fields.productQty ? 'gift' : 'tea', 2]] as const;
  const order = await checkout.place(
    await checkout.order({ items, fields: { freeProductsAdded: ['gift'] } }),
  );
  expect(order.products.filter(({ orderType }) => orderType === 'free')).toHaveLength(count);
  expect(order.freeProductsAdded).toHaveLength(count);
});

it.each(['orderAmount', 'perUser'])('gives nothing away by an offer without its %s', async field => {
  await applySettings({});
  await set('settings/freeProductsLimit', { active: true });
  const limits = { orderAmount: 10, perUser: 9, [field]: undefined };
  const product = { id: 'tea', type: 'single', variant: '' };
  await set('settings/freeProductsLimit/limits/tea', { active: true, product, ...limits });
  const order = checkout.order({ items: [['tea', 1]], fields: { freeProductsAdded: ['tea'] } });
  await expect(checkout.place(await order)).rejects.toThrow('order-changed');
});

const mandatorySchedule: Partial<DeliverySettings> = {
  isDeliverySchedule: true,
  isDeliveryScheduleMandatory: true,
  deliveryDays: ['Monday', 'Thursday'],
  timeSchedules: [{ start: '09:00 AM', end: '12:00 PM' }],
  maxDaysOfDelivery: 14,
};

it.each<[string, Settings]>([
  ['no-schedule', { delivery: mandatorySchedule }],
  [
    'no-document',
    { store: { allowImageUpload: { isActive: true, isMandatory: true, name: 'Prescription' } } },
  ],
])('rejects an order without a mandatory choice: %s', async (reason, settings) => {
  await applySettings(settings);
  await expect(checkout.place(await checkout.order({ items: [['tea', 1]] }))).rejects.toThrow(reason);
});

it('needs no delivery time while staff have closed all that could be chosen', async () => {
  await applySettings({ delivery: mandatorySchedule });
  const { client, user } = await server.signIn('+919000000088');
  await merge(`users/${user.uid}`, { name: 'Bo', role: 'user' });
  const shopper = new TestShopper(client, user.uid);
  const submit = async () => shopper.place(await shopper.order({ items: [['tea', 1]] }));
  const { days } = scheduledDates(mandatorySchedule, new Date(), 'Asia/Kolkata');
  const paths = days.map(
    day => `features/delivery/manageSlots/${slotsDocumentId(day, 'Asia/Kolkata')}` as const,
  );
  const slots = mandatorySchedule.timeSchedules!.map(slot => ({
    ...slot,
    active: false,
    orderLimit: 0,
    orderCreated: 0,
  }));
  onTestFinished(() =>
    store.transaction(async tx => {
      for (const path of paths) await tx.delete(path);
    }),
  );
  for (const path of paths) {
    await expect(submit()).rejects.toThrow('no-schedule');
    await store.transaction(tx => tx.set(path, { slots }));
  }
  expect((await submit()).scheduledDate).toBe('');
});

it('needs no delivery time for a pickup, and delivers everywhere without delivery settings', async () => {
  await applySettings({ delivery: mandatorySchedule });
  const pickup = await checkout.place(await checkout.order({ items: [['tea', 1]], pickupCharges: 12.5 }));
  expect(pickup.scheduledDate).toBe('');
  await store.transaction(tx => tx.delete('features/delivery'));
  expect((await checkout.place(await checkout.order({ items: [['tea', 1]] }))).delivery).toBe(0);
});
