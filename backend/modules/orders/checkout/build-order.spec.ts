import { expect, it } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import { refreshCartItem } from '#domain/cart/refresh-cart-item';
import type { Coupon } from '#domain/coupon/coupon';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { SubscriptionPlan } from '#domain/subscription/subscription-plan';
import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { startTestServer } from '#backend/testing/start-test-server';
import { TestShopper, home, type OrderInput } from '../testing/test-shopper.ts';

const shop = await startTestServer();
const { store } = shop.backend;
const { phone, person } = await shop.signIn('+919000000001');
const checkout = new TestShopper(phone, person.uid);

const put = (path: string, data: object) => store.transaction(tx => tx.merge(path, data));
const set = (path: string, data: object) => store.transaction(tx => tx.set(path, data));

const tomorrow = new Date(Date.now() + 24 * 60 * 60_000).toISOString();
const yesterday = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
const deal = (discount: number): Product['deal'] => ({
  isAllowed: true,
  discount,
  start: { date: yesterday, time: yesterday },
  end: { date: tomorrow, time: tomorrow },
});
const pieces = { isPriceList: true, variantType: 'pieces' };
const goods: Record<string, Partial<Product>> = {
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
  bespoke: { productType: 'quotation', prodPrice: 500 },
  last: { prodPrice: 10, productQty: '1', stopWhenNoQty: true },
  honey: { prodPrice: 10, maxQty: 2 },
  water: {
    prodPrice: null,
    isPriceList: true,
    priceList: [
      { weight: '1 l', price: 20, discountedPrice: null, totalQuantity: '' },
      { weight: '20 l', price: 90, discountedPrice: null, totalQuantity: '' },
    ],
    subscription: { isAllowed: true, dailyDiscount: 10, weeklyDiscount: 0, monthlyDiscount: 0 },
  },
};
for (const [id, fields] of Object.entries(goods))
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
  storePickupCharges: '15',
};
const street = town.streets[0]!;
const shopAddress = { address: 'Market Road', ...houseAt(street, 1) };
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

async function settle({ delivery: special, payment, store: shops, user }: Settings): Promise<void> {
  await set('features/delivery', { ...delivery, ...special });
  await set('payment/info', { defaultGst: '18', ...payment });
  await set('settings/store', { storeAddress: shopAddress, welcomeMsg: '', ...shops });
  await set('settings/environment', { priceForRetail: true });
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
  await put(`users/${person.uid}`, { name: 'Asha', subRole: '', membership: { isMember: false }, ...user });
}

const packing = { chargeName: 'Packing', charge: 25, type: 'flat', maxCharge: 0 };
const member = { membership: { isMember: true, planConfig: { ...membership, validTill: tomorrow } } };
const late = { membership: { isMember: true, planConfig: { ...membership, validTill: yesterday } } };
const gap = { ...home, pincode: '६८२ 001' };
const far = { ...home, ...houseAt(town.streets[9]!, 5) };

it.each<[what: string, wish: OrderInput, total: number, settings?: Settings]>([
  ['one product, with delivery', { goods: [['tea', 2]] }, 340],
  ['free delivery from a value on', { goods: [['tea', 7]] }, 1050],
  ['a deal off the list price', { goods: [['rice', 1]] }, 220],
  [
    'a pack of pieces beside a deal',
    {
      goods: [
        ['eggs', 2, '6'],
        ['oil', 3],
      ],
    },
    663.97,
  ],
  ['what retailers get', { goods: [['tea', 2]] }, 295, { user: { subRole: 'retailer' } }],
  ['a price for many, which drops the charge', { goods: [['nuts', 12]] }, 1080],
  ['a charge for each piece', { goods: [['nuts', 2]] }, 290],
  ['a charge for all pieces, with a deal', { goods: [['lamp', 3]] }, 733],
  ['tax on top', { goods: [['soap', 2]] }, 248.95],
  ['tax on top that nobody takes', { goods: [['soap', 2]] }, 239, { payment: { isGstApplicable: false } }],
  [
    'many thirds',
    {
      goods: [
        ['third', 7],
        ['oil', 3],
      ],
    },
    804.63,
  ],
  [
    'charges, slabs, a coupon and a pincode of its own',
    {
      goods: [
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
  ['a coupon', { goods: [['tea', 2]], coupon: 'TEN' }, 310],
  ['a coupon with a fixed value', { goods: [['tea', 2]], coupon: 'FLAT' }, 265],
  ["a member's discount and free delivery", { goods: [['tea', 2]] }, 270, { user: member }],
  ['a membership that has run out', { goods: [['tea', 2]] }, 340, { user: late }],
  ["a member's discount after a coupon", { goods: [['tea', 4]], coupon: 'FLAT' }, 475, { user: member }],
  ['a membership alone', { lines: [plan as Partial<CartItem>] }, 400],
  ['a membership that counts at once', { lines: [plan as Partial<CartItem>], goods: [['tea', 2]] }, 670],
  ['a subscription', { lines: [subscription] }, 580],
  ['a subscription to a pack', { lines: [waterPlan('20 l')] }, 1620],
  [
    "a pincode's own charge, however it is written",
    { goods: [['tea', 2]], address: gap },
    390,
    { delivery: { deliveryPincodes: [{ pincode: '682001', cost: '90' }] } },
  ],
  ['pickup', { goods: [['tea', 2]], pickupCharges: 15 }, 315],
  ['pickup with a coupon and tax on top', { goods: [['soap', 2]], pickupCharges: 15, coupon: 'TEN' }, 203.05],
  ['another way of delivery', { goods: [['tea', 1]], option: 'Express' }, 240],
  [
    'a charge by weight',
    { goods: [['tea', 2]] },
    365,
    { delivery: { deliveryByWeight: { active: true, baseCost: 50, baseWeight: 500, cost: 5 } } },
  ],
  [
    'a charge by distance, with its limit',
    { goods: [['tea', 2]], address: far },
    330,
    { delivery: { isKmBasedDelivery: true, chargesPerKm: '100', maxDeliveryOfKm: '30' } },
  ],
])('takes an order with %s, for what the app shows', async (_, wish, total, settings = {}) => {
  await settle(settings);
  await set('features/delivery/custom/Express', { isAllowAllPincodes: true, defaultDeliveryAmt: '90' });
  const order = await checkout.order(wish);
  expect(order.totalAmountToPaid).toBe(total);
  const { id: __, ...stored } = await checkout.place(order);
  expect(stored).toMatchObject({ totalAmountToPaid: total, status: 'Pending', orderId: expect.any(Number) });

  const { totalMrp, discountOnMrp, couponDiscount, membershipDiscount, delivery = 0 } = stored;
  const charges = (stored.extraChargeOnOrder?.charge ?? 0) + delivery + (stored.storePickupObj.charges ?? 0);
  const sum = totalMrp - discountOnMrp - couponDiscount - membershipDiscount + charges;
  expect(sum).toBeCloseTo(total, 6);
});

it.each<[what: string, fields: (order: Order) => Partial<Order>]>([
  ['another total', ({ totalAmountToPaid }) => ({ totalAmountToPaid: totalAmountToPaid - 0.02 })],
  ['somebody else in it', () => ({ userId: 'ravi' })],
  ['fewer lines than were priced', ({ products }) => ({ products: products.slice(1) })],
  ['a coupon that nobody granted', () => ({ couponId: 'flat' })],
  ['a present that nobody granted', () => ({ freeProductsAdded: ['offer'] })],
  ['a day on which nobody delivers', () => ({ scheduledDate: new Date() })],
  ['instant delivery where there is none', () => ({ instantDelivery: { selected: true, time: '1 hr' } })],
  ['another address than was priced', () => ({ address: { ...home, pincode: '110001' } })],
  ['another state, where ways of delivery may differ', () => ({ address: { ...home, stateCode: '07' } })],
  ['a price to be paid at once', () => ({ autoConfirmOrder: true })],
  [
    'documents of others',
    () => ({ uploadedDoc: { name: 'x', uploads: [{ url: '/files/orders/o1/uploadedDoc/a.png' }] } }),
  ],
])('refuses an order with %s', async (_, fields) => {
  await settle({});
  const order = await checkout.order({
    goods: [
      ['tea', 2],
      ['soap', 1],
    ],
  });
  await expect(checkout.place({ ...order, ...fields(order) })).rejects.toMatchObject({
    code: expect.stringMatching('invalid|denied'),
  });
  await expect(checkout.place(order)).resolves.toMatchObject({ status: 'Pending' });
});

const shares = (walletAmount: number, cashbackAmount: number, online?: number) => ({
  ...{ autoConfirmOrder: true, walletAmount, cashbackAmount },
  partialPayment: { status: online !== undefined, cod: 0, online: { amount: online ?? 0, completed: true } },
});
it.each<[what: string, sent: Partial<Order>, kept?: Partial<Order>]>([
  ['all that the wallet holds', shares(30, 50), { walletAmount: 30, cashbackAmount: 50 }],
  ['more than it holds', shares(30.01, 0)],
  ['more cashback than one order takes', shares(0, 50.01)],
  [
    'a part online, as large as the shop wants it',
    shares(30, 50, 0.01),
    { partialPayment: { status: true, cod: 78, online: { amount: 182, completed: false } } },
  ],
])('asks wallet and shop when a shopper pays at once with %s', async (_, fields, kept) => {
  const wallet = { balance: 30, cashback: 200 };
  await settle({ payment: { autoConfirmOrder: true, codPercentage: 30 }, user: { wallet } });
  await set('settings/wallet', { minOrderAmnt: 300, maxWalletAmntPerOrder: 50 });
  const placed = checkout.place(await checkout.order({ goods: [['tea', 2]], fields }));
  if (kept) expect(await placed).toMatchObject(kept);
  else await expect(placed).rejects.toMatchObject({ message: 'order-changed' });
});

it('brings nothing at once to those who pay for fetching it', async () => {
  await settle({ delivery: { estimatedTime: '0:1:0', instantDelivery: { isActive: true, time: 2 } } });
  const fields = { instantDelivery: { selected: true } };
  const wish = { goods: [['tea', 1] as const], fields };
  await expect(checkout.place(await checkout.order({ ...wish, pickupCharges: 15 }))).rejects.toMatchObject({
    message: 'order-changed',
  });
  expect((await checkout.place(await checkout.order(wish))).instantDelivery.time).toBe('2 hrs');
});

it('holds to no promise of last week', async () => {
  await settle({});
  const order = await checkout.order({ goods: [['tea', 3]] });
  for (const { id } of await store.list('quotes')) await put(`quotes/${id}`, { at: new Date(yesterday) });
  await expect(checkout.place(order)).rejects.toMatchObject({ message: 'order-changed' });
});

const honey = { productId: 'honey', quantity: 2 };
it.each<[what: string, lines: Partial<CartItem>[]]>([
  ['more than its limit in two lines', [honey, honey]],
  ['a subscription to packs, and to none of them', [waterPlan()]],
  ['a subscription to a pack that there is not', [{ ...waterPlan('5 l'), price: 0, gst: 0 }]],
  ['a number of things that nobody has', [{ productId: 'tea', quantity: 1e15 }]],
  ['two memberships', [plan, { ...plan }] as Partial<CartItem>[]],
])('does not sell %s', async (_, lines) => {
  await settle({});
  const placed = checkout.order({ lines }).then(order => checkout.place(order));
  await expect(placed).rejects.toMatchObject({ code: 'invalid' });
});

it('keeps of a subscription what was chosen', async () => {
  await settle({});
  const product = { variantValue: '20 l', prodName: 'Gold', prodPrice: 1 };
  const subData = { ...milkPlan, deliveryDays: ['Monday'], amountPayable: 1, product };
  const { products } = await checkout.place(
    await checkout.order({ lines: [{ ...waterPlan(), subData } as Partial<CartItem>] }),
  );
  const kept = { ...milkPlan, deliverySlot: {}, product: { variantValue: '20 l' } };
  expect(products[0]).toMatchObject({ name: 'water (20 l)', price: 81 });
  expect(products[0]!.subData).toEqual(kept);
});

it('writes what the shop knows, whatever the phone says of the goods and of the payment', async () => {
  await settle({});
  const order = await checkout.order({ goods: [['eggs', 2, '6']] });
  const line = order.products[0]!;
  const forged = {
    ...order,
    products: [{ ...line, name: 'Gold', price: 1, commentMsg: 'Brown ones' }],
    payment: { completed: true, mode: 'cash', details: {} },
    ...{ invoice: { url: 'x' }, deliveryAgentId: 'me', ledger: { paid: { wallet: 1000 } } },
  } as unknown as Order;
  const stored = await checkout.place(forged);
  expect(stored).toMatchObject({
    products: [{ name: 'eggs', commentMsg: 'Brown ones', totalPieces: 12, price: 114, quantity: 2 }],
    payment: { completed: false, mode: null },
  });
  expect(stored).not.toHaveProperty('invoice');
  expect(stored).not.toHaveProperty('deliveryAgentId');
  expect(stored.ledger).not.toHaveProperty('paid');

  // Before it is paid, the phone compares it with the catalogue once more.
  const eggs = await checkout.read<Product>('products/eggs');
  const buyer = { uid: person.uid, isRetailer: false, at: new Date(), timeZone: 'Asia/Kolkata' };
  expect(refreshCartItem(stored.products[0]!, eggs, buyer, true).price).toBe(114);
});

it('takes a request for prices, and no order of things without one', async () => {
  await settle({});
  const order = await checkout.order({ goods: [['bespoke', 3]] });
  await expect(checkout.place(order)).rejects.toMatchObject({ message: 'order-changed' });
  const quotation = { orderType: 'quotation' as const, totalAmountToPaid: 0 };
  expect(await checkout.place({ ...order, ...quotation })).toMatchObject({
    orderType: 'quotation',
    orderId: expect.any(Number),
    totalAmountToPaid: 0,
    products: [{ price: 0, quantity: 3 }],
  });
  const tea = await checkout.order({ goods: [['tea', 3]] });
  await expect(checkout.place({ ...tea, ...quotation })).rejects.toMatchObject({ message: 'order-changed' });
});
