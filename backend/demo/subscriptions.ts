import { builtInEnvironment } from '#domain/config/environment';
import { priceLine } from '#domain/pricing/price-line';
import type { Product } from '#domain/product/product';
import { scheduleDeliveries } from '#domain/subscription/delivery-schedule';
import { toSubscriptionTerms, type ProductSubscription } from '#domain/subscription/product-subscription';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import { createPlan, type PlanChoices } from '#domain/subscription/subscription-plan';
import { addDays } from '#domain/time/shop-day';
import type { Transaction } from '#backend/engine/store/transaction';
import { enqueueNextOrder } from '#backend/modules/subscriptions/create-delivery-order.job';
import { subscriptionSettings } from './features.ts';
import { delivery, demoPricing } from './settings.ts';
import { slugify, sortTimestamp } from './records.ts';
import { buildAddresses, demoUsers, type DemoUser } from './users.ts';

const { timeZone } = builtInEnvironment;
const { shopper, shopperWithLongName } = demoUsers;
const morning = { start: '09:00 AM', end: '12:00 PM' };

interface SubscriptionSeed {
  customer: DemoUser;
  product: string;
  pack?: string;
  plan: PlanChoices;
  state?: 'paused' | 'completed';
}

/** Newest first. */
const seeds: readonly SubscriptionSeed[] = [
  {
    customer: shopper,
    product: 'Farm milk, full cream',
    plan: { type: 'daily', length: 14, qtyPerDay: 2, deliverySlot: morning },
  },
  {
    customer: shopperWithLongName,
    product: 'Drinking water',
    plan: { type: 'monthly', length: 3, qtyPerDay: 12, deliveryDates: ['01', '15'] },
  },
  {
    customer: shopper,
    product: 'Curd, thick',
    pack: '400 g',
    plan: { type: 'weekly', length: 4, qtyPerDay: 1, deliveryDays: ['Monday', 'Thursday'] },
    state: 'paused',
  },
  {
    customer: shopper,
    product: 'Milk bread',
    plan: { type: 'daily', length: 7, qtyPerDay: 1, deliverySlot: morning },
    state: 'completed',
  },
];

/** Adds subscriptions that are paid in cash. The running ones create their orders from the day after tomorrow. */
export async function seedSubscriptions(
  tx: Transaction,
  products: ReadonlyMap<string, Product>,
  withPublicUrl: (subscription: ProductSubscription) => ProductSubscription,
): Promise<void> {
  for (const [index, seed] of seeds.entries()) {
    const id = `demo-subscription-${index + 1}`;
    const product = { ...products.get(seed.product)!, id: slugify(seed.product) };
    const subscription = buildSubscription(seed, product, tx.now, index);
    await tx.set(`subscriptions/${id}`, withPublicUrl(subscription));
    await enqueueNextOrder(id, subscription, timeZone, tx);
  }
}

function buildSubscription(
  { customer, pack, plan: choices, state }: SubscriptionSeed,
  product: Product & { id: string },
  now: Date,
  index: number,
): ProductSubscription {
  const { uid, name } = customer;
  const isCompleted = state === 'completed';
  const boughtAt = addDays(now, isCompleted ? -60 : 1, timeZone);
  const pricing = demoPricing(uid, now);
  const plan = { ...createPlan(choices), ...(pack && { product: { variantValue: pack } }) };
  const item = createSubscriptionItem(product, plan, subscriptionSettings, pricing);
  const address = buildAddresses(customer, now)[0]!;
  return {
    ...toSubscriptionTerms(priceLine(item, product, pricing, true)),
    userId: uid,
    userName: name,
    isPhoneVerified: true,
    user: { id: uid, name },
    address,
    billingAddress: address,
    customerGstNo: '',
    region: '',
    vendorId: '',
    storePickupObj: {},
    payment: { completed: false, mode: 'cash', details: null },
    createdAt: isCompleted ? boughtAt : sortTimestamp(now, index),
    active: state !== 'paused',
    ordersAt: scheduleDeliveries(plan, boughtAt, delivery, timeZone),
    orderCreated: isCompleted ? plan.totalDeliveries : 0,
  };
}
