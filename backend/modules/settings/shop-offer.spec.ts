import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import { bookableDays } from '#domain/appointment/bookable-days';
import type { CartItem } from '#domain/cart/cart-item';
import { createPlan } from '#domain/subscription/subscription-plan';
import { weekdays } from '#domain/time/weekdays';
import { homeAddress } from '../orders/testing/test-shopper.ts';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';

/*
 * Each row changes one setting of the store, payment, delivery and feature screens, and then tries every way in which a
 * customer can buy. The ways that a row does not name must still work.
 */

const shop = await startPaymentShop();
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;

const range = { min: 2, max: 10 };
const slot = { start: '10:00 AM', end: '11:00 AM' };
const plan = {
  maxDays: 4,
  schedules: weekdays.map(day => ({ day, active: true, schedule: [{ ...slot, slotLimit: 1000 }] })),
};
const offered: Record<string, object> = {
  'settings/store': { storeAddress: { address: '21, Market Road' }, welcomeMsg: '' },
  'features/delivery': { isAllowAllPincodes: true, isStorePickup: true, defaultDeliveryAmt: '0' },
  'settings/subscription': {
    ...{ isActive: true, isCashAllowed: true },
    ...{ dailyDeliveries: range, weeklyDeliveries: range, monthlyDeliveries: range },
  },
  'features/membership': {
    active: true,
    name: 'Club',
    plans: [{ months: 12, price: 100, discountedPrice: 90 }],
  },
  'features/multiRegion': { active: false },
  'features/multiRegion/regions/centre': { name: 'Centre', active: true },
  'features/pickDrop': { active: true, deliveryByWeight: { baseCost: 50, baseWeight: 5, cost: 10 } },
  'features/services': { isActive: true },
  'services/repair': { name: 'Repair', description: '', createdAt: new Date() },
};
await shop.merge('settings/environment', { pickDrop: true, multiRegion: true });
const tea = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '' });
const milk = await shop.addProduct({
  ...{ prodPrice: 50, gst: 0, productQty: '' },
  subscription: { isAllowed: true, dailyDiscount: 0, weeklyDiscount: 0, monthlyDiscount: 0 },
});
const sofa = await shop.addProduct({ productType: 'quotation', prodPrice: 500, gst: 0, productQty: '' });
const haircut = await shop.addProduct({
  productType: 'appointment',
  appointment: { schedules: { single: plan, variant: [] } },
});

async function offerEverything(): Promise<void> {
  await shop.resetSettings();
  for (const [path, data] of Object.entries(offered)) await shop.set(path, data);
}

const twoDays = createPlan({ type: 'daily', length: 2, qtyPerDay: 1 });
const subscriptionLine: Partial<CartItem> = {
  ...{ productId: milk, quantity: 2, orderType: 'subscription', subData: twoDays },
};
const membershipLine = {
  ...{
    name: 'Club',
    price: 90,
    quantity: 1,
    orderType: 'membership',
    membershipSettings: { plan: { months: 12 } },
  },
} as Partial<CartItem>;
const directPlan = {
  ...{ ...twoDays, product: { productId: milk }, amountPayable: 100 },
  ...{ address: homeAddress, billingAddress: homeAddress },
};

const prepay = { fields: { autoConfirmOrder: true } };
const placeTea = (customer: Customer, fields: object = {}) =>
  customer.order({ items: [[tea, 1]], ...prepay, ...fields });

/** `order` was placed before the setting was changed. */
const ways: Record<string, (customer: Customer, order: string) => Promise<unknown>> = {
  'an order': async customer => customer.place(await placeTea(customer)),
  'a pickup order': async customer => customer.place(await placeTea(customer, { pickupCharges: 0 })),
  'a cash order': async customer =>
    customer.call('payments-ac_paymentWithCash', { ...(await placeTea(customer)), id: randomUUID() }),
  'a subscription in the cart': async customer =>
    customer.place(await customer.order({ lines: [subscriptionLine], ...prepay })),
  'a membership': async customer =>
    customer.place(await customer.order({ lines: [membershipLine], ...prepay })),
  'paying by card': (customer, order) => customer.startOrderPayment('razorpay', order),
  'paying in cash': (customer, order) => customer.settle('payments-paymentWithCash', order),
  'a subscription in cash': customer =>
    customer.call('subscriptions-payWithCash', { plan: directPlan, requestId: randomUUID() }),
  'a subscription by card': customer =>
    customer.start({
      ...{ gateway: 'razorpay', amount: 100 },
      purpose: { type: 'subscription', requestId: randomUUID(), plan: directPlan },
    }),
  'a top-up by card': customer => customer.startTopUp('razorpay', 100),
  'a request for quotation': async customer =>
    customer.place(await customer.order({ items: [[sofa, 1]], fields: { orderType: 'quotation' } })),
  'an appointment': customer => {
    const { date } = bookableDays(plan, new Date(), 'Asia/Kolkata')[2]!;
    const booking = { requestId: randomUUID(), item: { id: haircut }, schedule: { date, slot } };
    return customer.call('appointments-bookAppointment', booking);
  },
  'a parcel': customer => {
    const stop = { address: 'Rose Street', lat: 10, lng: 76 };
    return customer.call('pickDrop-createOrder', {
      ...{ requestId: randomUUID(), weightType: 'less_than', weight: 0, cost: 50, packageDetails: '' },
      pickup: { ...stop, date: 'Sat, Dec 19, 2099', time: '07:30 PM' },
      drop: { ...stop, lat: 10.1 },
    });
  },
  'a service request': customer =>
    customer.write(`serviceRequests/${randomUUID()}`, {
      ...{ serviceId: 'repair', serviceName: 'Repair', response: 'The tap drips', responseAt: new Date() },
      ...{ status: 'Pending', schedule: { date: null, time: null }, attachments: [] },
      ...{ userId: customer.uid, userName: 'Asha', userPhone: '' },
    }),
};

/** Returns why the server refused, or undefined if it accepted. */
const findRefusal = async (attempt: Promise<unknown>): Promise<string | undefined> =>
  attempt.then(
    result => (result === 'shop-closed' || result === 'not_available' ? result : undefined),
    (error: Error & { code?: string }) =>
      error.code === 'invalid' ? error.message : (error.code ?? error.message),
  );

const orders = ['an order', 'a cash order', 'a subscription in the cart'];
const cash = ['a cash order', 'paying in cash', 'a subscription in cash'];
const cards = ['paying by card', 'a subscription by card', 'a top-up by card'];
const subscriptions = ['a subscription in the cart', 'a subscription in cash', 'a subscription by card'];
const refuse = (names: readonly string[], reason: string) =>
  Object.fromEntries(names.map(name => [name, reason]));
const schedule = {
  ...{ isDeliverySchedule: true, isDeliveryScheduleMandatory: true, deliveryDays: weekdays },
  ...{ maxDaysOfDelivery: 7, timeSchedules: [slot] },
};

it.each<[string, path: string, fields: object, refused: Record<string, string>]>([
  ['nothing', 'settings/store', {}, {}],
  [
    'an inactive shop',
    'settings/store',
    { shopInactive: true },
    refuse(
      Object.keys(ways).filter(
        name => !['a top-up by card', 'a request for quotation', 'a service request'].includes(name),
      ),
      'shop-closed',
    ),
  ],
  [
    'a minimum order amount',
    'payment/info',
    { minOrderAmount: '1000' },
    refuse([...orders, 'a pickup order'], 'amount-not-accepted'),
  ],
  [
    'a maximum order amount',
    'payment/info',
    { maxOrderAmount: '50' },
    refuse([...orders, 'a pickup order', 'a membership'], 'amount-not-accepted'),
  ],
  [
    'confirmation by staff',
    'payment/info',
    { autoConfirmOrder: false },
    refuse([...orders, 'a pickup order', 'a membership'], 'order-changed'),
  ],
  ['no cash', 'payment/info', { isCod: false }, refuse(cash, 'mode-not-offered')],
  ['no cards', 'payment/razorpay', { active: false }, refuse(cards, 'mode-not-offered')],
  [
    'an area without deliveries',
    'features/delivery',
    { isAllowAllPincodes: false },
    refuse([...orders, ...subscriptions], 'not-deliverable'),
  ],
  [
    'a minimum amount for the pincode',
    'features/delivery',
    { deliveryPincodes: [{ pincode: homeAddress.pincode, minAmnt: 1000 }] },
    refuse(orders, 'amount-not-accepted'),
  ],
  [
    'regions that do not have the products',
    'features/multiRegion',
    { active: true },
    {
      ...refuse([...orders, ...subscriptions], 'not-deliverable'),
      ...refuse(['paying by card', 'paying in cash'], 'not-in-region'),
    },
  ],
  ['no pickup', 'features/delivery', { isStorePickup: false }, { 'a pickup order': 'order-changed' }],
  [
    'nothing but pickup',
    'features/delivery',
    { isStoreDelivery: { isActive: false, estimatedTime: '' } },
    refuse([...orders, ...subscriptions], 'not-deliverable'),
  ],
  [
    'neither deliveries nor pickup',
    'features/delivery',
    { isStoreDelivery: { isActive: false }, isStorePickup: false, estimatedTime: '1:0:0' },
    { ...refuse([...orders, ...subscriptions], 'not-deliverable'), 'a pickup order': 'order-changed' },
  ],
  [
    'no deliveries but instant ones',
    'features/delivery',
    {
      ...{ isStoreDelivery: { isActive: false, estimatedTime: '' }, estimatedTime: '0:2:0' },
      instantDelivery: { isActive: true, time: 2 },
    },
    {},
  ],
  [
    'a mandatory delivery time',
    'features/delivery',
    schedule,
    refuse(['an order', 'a cash order'], 'no-schedule'),
  ],
  [
    'subscriptions that are off',
    'settings/subscription',
    { isActive: false },
    refuse(subscriptions, 'order-changed'),
  ],
  [
    'subscriptions without cash',
    'settings/subscription',
    { isCashAllowed: false },
    { 'a subscription in cash': 'mode-not-offered' },
  ],
  ['memberships that are off', 'features/membership', { active: false }, { 'a membership': 'order-changed' }],
  ['a wallet that is off', 'settings/wallet', { active: false }, { 'a top-up by card': 'mode-not-offered' }],
  ['parcels that are off', 'features/pickDrop', { active: false }, { 'a parcel': 'conflict' }],
  ['services that are off', 'features/services', { isActive: false }, { 'a service request': 'denied' }],
])('with %s, refuses exactly what the setting excludes', async (_, path, fields, refused) => {
  await offerEverything();
  const customer = await shop.addCustomer({ balance: 500, cashback: 0 });
  const placed = [await customer.placeOrder(tea), await customer.placeOrder(tea)];
  await shop.merge(path, fields);

  const refusals: Record<string, string> = {};
  for (const [name, attempt] of Object.entries(ways)) {
    const order = name === 'paying by card' ? placed[0]! : placed[1]!;
    const refusal = await findRefusal(attempt(customer, order));
    if (refusal) refusals[name] = refusal;
  }
  expect(refusals).toEqual(refused);
});

it('sells quotation products for the price that customers see while the shop takes no requests', async () => {
  await offerEverything();
  const customer = await shop.addCustomer();
  const request = await customer.order({ items: [[sofa, 1]], fields: { orderType: 'quotation' } });
  await shop.merge('settings/environment', { RFQFeature: false });
  await expect(customer.place(request)).rejects.toThrow('order-changed');
  const { products } = await customer.place(await customer.order({ items: [[sofa, 1]], ...prepay }));
  expect(products[0]).toMatchObject({ price: 500 });
  expect(products[0]).not.toHaveProperty('orderType');
});

it('sells the products of an exclusive vendor only by themselves', async () => {
  await shop.merge('settings/environment', { multiVendor: true });
  await shop.set('features/multiVendor', { active: true });
  await shop.set('features/multiVendor/vendors/spices', { name: 'Spices', active: true, isExclusive: true });
  const saffron = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '', vendorId: 'spices' });
  const customer = await shop.addCustomer();
  const order = async (...ids: string[]) =>
    customer.place(await customer.order({ items: ids.map(id => [id, 1] as const), ...prepay }));
  await order(saffron);
  await expect(order(saffron, tea)).rejects.toThrow('exclusive-vendor');
});
