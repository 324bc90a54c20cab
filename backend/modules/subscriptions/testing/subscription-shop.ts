import { afterAll, expect, vi } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import type { Order, OrderStatus } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { createPlan, type PlanChoices } from '#domain/subscription/subscription-plan';
import { fromShopTime, toShopTime } from '#domain/time/shop-clock';
import { callers } from '#backend/testing/as-caller';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { startPaymentShop } from '../../payments/testing/payment-shop.ts';

export const TIME_ZONE = 'Asia/Kolkata';
export const DAY_MS = 24 * 60 * 60_000;

const range = { min: 2, max: 10 };
export const subscriptionSettings = {
  isActive: true,
  isCashAllowed: true,
  dailyDeliveries: range,
  weeklyDeliveries: range,
  monthlyDeliveries: range,
};

export const daily = (length: number, qtyPerDay = 1): PlanChoices => ({ type: 'daily', length, qtyPerDay });

export function planLine(productId: string, choices: PlanChoices): Partial<CartItem> {
  const subData = createPlan(choices);
  return { productId, quantity: subData.totalDeliveries, orderType: 'subscription', subData };
}

/** The shop's date, without its year. */
export const dayOf = (date: Date | string) => toShopTime(new Date(date), TIME_ZONE).day.slice(5);

/** Starts a payment shop that sells subscriptions, with a clock that tests can set to any day. */
export async function startSubscriptionShop() {
  const shop = await startPaymentShop();
  const { store } = shop;
  type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;
  /** Far ahead, so that a database with the real time runs no job by itself. Days are written without it: "01-31". */
  let year = 2100;
  afterAll(() => void vi.useRealTimers());

  /** The store's clock never goes back, so each test gets a later year with the same calendar: 1 January is a Monday. */
  function startNextYear(): void {
    const weekdayOf = (day: string) => new Date(`${year}-${day}`).getUTCDay();
    do year++;
    while (weekdayOf('01-01') !== 1 || weekdayOf('12-31') !== 1);
    vi.setSystemTime(fromShopTime(`${year}-01-01`, '10:00', TIME_ZONE));
  }

  /** Removes all subscriptions, restores the settings and begins a new year. */
  async function reset(): Promise<void> {
    await store.transaction(async tx => {
      for (const { id } of await tx.list('subscriptions')) await tx.delete(`subscriptions/${id}`);
    });
    await store.database.query(`delete from job where name = 'createDeliveryOrder'`);
    startNextYear();
    await shop.resetSettings();
    await shop.set('settings/store', {});
    await shop.set('settings/subscription', subscriptionSettings);
  }

  /** Sets the clock to a time in the shop, by default just after midnight, and waits for the jobs that are due. */
  async function jumpTo(day: string, time = '00:01'): Promise<void> {
    vi.setSystemTime(fromShopTime(`${year}-${day}`, time, TIME_ZONE));
    const isOpen = `name = 'createDeliveryOrder' and (due <= $1 or attempts > 0)`;
    await expect
      .poll(
        async () => {
          await store.database.query(`update job set due = now() where ${isOpen} and attempts = 0`, [
            new Date(),
          ]);
          store.events.emit('jobs');
          return store.database.query(`select failure from job where ${isOpen}`, [new Date()]);
        },
        { interval: 10, timeout: 30_000 },
      )
      .toEqual([]);
  }

  const callAsAdmin = (name: string, argument: object) => shop.callAs(callers.admin, name, argument);

  return {
    ...shop,
    ...{ reset, jumpTo, callAsAdmin },
    get year() {
      return year;
    },
    /** ₹30.00 a unit on a daily plan. The other plans have prices that do not round evenly. */
    addMilk: (fields: Partial<Product> = {}) =>
      shop.addProduct({
        prodPrice: 37.5,
        productQty: '100',
        subscription: { isAllowed: true, dailyDiscount: 20, weeklyDiscount: 7, monthlyDiscount: 3 },
        ...fields,
      }),
    async runUntil(lastDay: string): Promise<void> {
      while (dayOf(new Date()) < lastDay) await jumpTo(dayOf(new Date(Date.now() + DAY_MS)));
    },
    async placeOrder(
      customer: Customer,
      productId: string,
      choices: PlanChoices,
      others: string[] = [],
      coupon?: string,
    ) {
      const lines = [planLine(productId, choices)];
      const items = others.map(id => [id, 1] as const);
      return customer.place(
        await customer.order({ lines, items, coupon, fields: { autoConfirmOrder: true } }),
      );
    },
    async payAttempt(customer: Customer, attemptId: string): Promise<void> {
      await shop.sandbox.pay(attemptId);
      expect(await customer.check(attemptId)).toBe('success');
    },
    subscriptionsOf: ({ uid }: Customer) => store.list('subscriptions', { where: [['userId', '==', uid]] }),
    deliveriesOf: async ({ uid }: Customer) =>
      (await store.list('orders', { where: [['userId', '==', uid]] }))
        .filter(({ orderType }) => orderType === 'subscription')
        .sort((a, b) => a.orderId! - b.orderId!),
    setStatus: (order: Order, ...statuses: OrderStatus[]) =>
      moveOrder({ call: callAsAdmin }, order, ...statuses),
  };
}
