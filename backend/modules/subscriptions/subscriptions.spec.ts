import { randomUUID } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { findAgentTask } from '#domain/delivery/delivery-status';
import { orderBalance, owedByHand, refundableAmount, answerableAmounts } from '#domain/order/order-balance';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import { nextStatuses } from '#domain/order/status-transitions';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import type { Product } from '#domain/product/product';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import { createPlan, type PlanChoices } from '#domain/subscription/subscription-plan';
import type { SubscriptionRequest } from '#domain/subscription/subscription-request';
import { fromShopTime } from '#domain/time/shop-clock';
import { weekdays } from '#domain/time/weekdays';
import { guest, type Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { homeAddress } from '../orders/testing/test-shopper.ts';
import {
  daily,
  DAY_MS,
  dayOf,
  planLine,
  startSubscriptionShop,
  subscriptionSettings,
  TIME_ZONE,
} from './testing/subscription-shop.ts';

const shop = await startSubscriptionShop();
const { store, addMilk, callAsAdmin, deliveriesOf, jumpTo, payAttempt, placeOrder, runUntil } = shop;
const { setStatus, subscriptionsOf } = shop;
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;

beforeEach(shop.reset);

describe('through the cart', () => {
  it.each<{ choices: PlanChoices; paid: number; pause: [string, string]; days: string[] }>([
    {
      choices: daily(5, 2),
      paid: 300,
      pause: ['01-03', '01-05'],
      days: ['01-02', '01-03', '01-06', '01-07', '01-08'],
    },
    {
      choices: { type: 'weekly', length: 2, qtyPerDay: 1, deliveryDays: ['Monday', 'Thursday'] },
      paid: 139.5,
      pause: ['01-05', '01-09'],
      days: ['01-04', '01-11', '01-15', '01-18'],
    },
    {
      choices: { type: 'monthly', length: 2, qtyPerDay: 3, deliveryDates: ['02', '30'] },
      paid: 436.5,
      pause: ['01-31', '02-03'],
      days: ['01-02', '01-30', '02-28', '03-02'],
    },
  ])(
    'delivers a $choices.type plan through a pause and a cancelled day, and accounts for all that was paid',
    { timeout: 120_000 },
    async ({ choices, paid, pause, days }) => {
      const [customer, milk] = [await shop.addCustomer(), await addMilk()];
      const purchase = await placeOrder(customer, milk, choices);
      expect(purchase.totalAmountToPaid).toBe(paid);
      expect(await subscriptionsOf(customer)).toEqual([]);
      await payAttempt(customer, await customer.startOrderPayment('razorpay', purchase.id));
      const path = `subscriptions/${(await subscriptionsOf(customer))[0]!.id}`;
      const owner = asCaller(store, { ...callers.shopper, uid: customer.uid });

      await runUntil(pause[0]);
      await owner.update(path, { active: false });
      await runUntil(pause[1]);
      await owner.update(path, { active: true });
      const cancelled = (await deliveriesOf(customer))[0]!;
      await setStatus(cancelled, 'Cancelled', 'Cancelled');
      await runUntil(days.at(-1)!);
      await jumpTo('06-01');

      const deliveries = await deliveriesOf(customer);
      expect(deliveries.map(({ createdAt }) => dayOf(createdAt))).toEqual(days);
      expect(deliveries.map(({ scheduledDate }) => dayOf(scheduledDate))).toEqual(days);
      expect(await customer.notes('Pending')).toMatchObject([{ orderId: purchase.orderId }]);
      const units = days.length * choices.qtyPerDay;
      expect(await store.read(path)).toMatchObject({
        ordersAt: days.map(day => `${shop.year}-${day}`),
        orderCreated: units,
        totalDeliveries: units,
      });
      expect(await shop.stockOf(milk)).toBe(String(100 - units + choices.qtyPerDay));

      const [refunded] = await customer.balances();
      expect(refunded).toBeCloseTo(paid / days.length, 1);
      expect(roundMoney(refunded + sum(deliveries.map(refundableAmount)))).toBe(paid);
      expect(refundableAmount(await shop.readOrder(purchase.id))).toBe(0);
    },
  );

  it('orders each day once, even if the job is queued twice', async () => {
    const [customer, milk] = [await shop.addCustomer(), await addMilk()];
    await customer.settle('payments-paymentWithCash', (await placeOrder(customer, milk, daily(6))).id);
    const subscriptionId = (await subscriptionsOf(customer))[0]!.id;
    await store.transaction(tx =>
      tx.enqueue(
        'createDeliveryOrder',
        { subscriptionId, day: `${shop.year}-01-02` },
        new Date(Date.now() + 60_000),
      ),
    );
    await runUntil('01-04');
    const days = (await deliveriesOf(customer)).map(({ scheduledDate }) => dayOf(scheduledDate));
    expect(days).toEqual(['01-02', '01-03', '01-04']);
  });

  it.each<
    [what: string, reason: string, change: (uid: string, milk: string, purchase: string) => Promise<unknown>]
  >([
    ['the shop is closed', 'shop', () => shop.merge('settings/store', { shopInactive: true })],
    [
      'all times of the day are closed',
      'shop',
      () => {
        const day = slotsDocumentId(fromShopTime(`${shop.year}-01-02`, '12:00', TIME_ZONE), TIME_ZONE);
        const slot = { start: '09:00 AM', end: '10:00 AM', active: false, orderLimit: 5, orderCreated: 0 };
        return shop.set(`features/delivery/manageSlots/${day}`, { slots: [slot] });
      },
    ],
    ['the product is sold out', 'product', (_, milk) => shop.merge(`products/${milk}`, { productQty: '0' })],
    ['the product is off sale', 'product', (_, milk) => shop.merge(`products/${milk}`, { status: false })],
    [
      'the vendor is closed',
      'product',
      (_, milk) => shop.merge(`products/${milk}`, { inactiveByVendor: true }),
    ],
    ['the customer is blocked', 'customer', uid => shop.merge(`users/${uid}`, { active: false })],
  ])(
    'lets a day wait until its time is over, and then moves it to the end, if %s',
    async (_, reason, change) => {
      const [customer, milk] = [await shop.addCustomer(), await addMilk({ stopWhenNoQty: true })];
      const purchase = await placeOrder(customer, milk, daily(3));
      await customer.settle('payments-paymentWithCash', purchase.id);
      await change(customer.uid, milk, purchase.id);
      const plannedDays = async () => (await subscriptionsOf(customer))[0]!.ordersAt.map(dayOf);
      for (const time of ['00:01', '19:59']) {
        await jumpTo('01-02', time);
        expect(await plannedDays()).toEqual(['01-02', '01-03', '01-04']);
      }
      await jumpTo('01-02', '20:00');
      expect(await plannedDays()).toEqual(['01-03', '01-04', '01-05']);
      expect(await subscriptionsOf(customer)).toMatchObject([
        { active: true, postponed: { day: `${shop.year}-01-02`, reason } },
      ]);
      expect(await deliveriesOf(customer)).toEqual([]);
    },
  );

  it('moves the days on which the server was off to the end', async () => {
    const customer = await shop.addCustomer();
    const purchase = await placeOrder(customer, await addMilk(), daily(3));
    await customer.settle('payments-paymentWithCash', purchase.id);
    await jumpTo('01-03', '19:00');
    expect(await subscriptionsOf(customer)).toMatchObject([
      {
        postponed: { day: `${shop.year}-01-02`, reason: 'shop' },
        ordersAt: ['01-03', '01-04', '01-05'].map(day => `${shop.year}-${day}`),
      },
    ]);
    expect((await deliveriesOf(customer)).map(({ scheduledDate }) => dayOf(scheduledDate))).toEqual([
      '01-03',
    ]);
  });

  it('delivers every day of a month in a shop that is closed at night and restocks in the morning, except one on which it stays closed', async () => {
    await shop.merge('settings/subscription', { dailyDeliveries: { min: 30, max: 30 } });
    const deliverySlot = { start: '06:00 AM', end: '09:00 AM' };
    await shop.merge('features/delivery', { timeSchedules: [deliverySlot] });
    const [customer, milk] = [await shop.addCustomer(), await addMilk({ stopWhenNoQty: true })];
    const purchase = await placeOrder(customer, milk, { ...daily(30), deliverySlot });
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id));
    const days = Array.from({ length: 31 }, (_, day) => dayOf(new Date(Date.now() + (day + 1) * DAY_MS)));
    const holiday = '01-20';
    for (const day of days) {
      await shop.merge('settings/store', { shopInactive: true });
      await shop.merge(`products/${milk}`, { productQty: '0' });
      await jumpTo(day);
      await shop.merge(`products/${milk}`, { productQty: '40' });
      await jumpTo(day, '06:01');
      expect(await subscriptionsOf(customer)).toMatchObject([
        { postponed: { day: `${shop.year}-${day}`, reason: 'shop' } },
      ]);
      if (day !== holiday) await shop.merge('settings/store', { shopInactive: false });
      await jumpTo(day, '08:31');
      const isPlanned = async () =>
        (await subscriptionsOf(customer))[0]!.ordersAt.some(planned => dayOf(planned) === day);
      expect(await isPlanned()).toBe(true);
      await jumpTo(day, '09:00');
      expect(await isPlanned()).toBe(day !== holiday);
    }
    const deliveries = await deliveriesOf(customer);
    expect(deliveries.map(({ createdAt }) => dayOf(createdAt))).toEqual(days.filter(day => day !== holiday));
  });

  it('refunds what the vendor lacks of a paid day, and cancels a day with nothing left', async () => {
    const [customer, vendor] = [await shop.addCustomer(), await shop.addCustomer()];
    await shop.merge(`users/${vendor.uid}`, { role: 'vendor' });
    await shop.set(`features/multiVendor/vendors/${vendor.uid}`, { name: 'Vera', active: true });
    const milk = await addMilk({ vendorId: vendor.uid });
    const purchase = await placeOrder(customer, milk, daily(2, 2));
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id));
    await runUntil('01-03');
    const [first, second] = await deliveriesOf(customer);
    const report = ({ id }: { id: string }, missing: number) =>
      vendor.call('vendors-setVendorStatus', {
        ...{ orderDocId: id, status: 'prepared', unavailable: { 0: missing } },
      });
    await report(first!, 1);
    await setStatus(first!, 'Dispatched', 'Delivered');
    expect(await customer.balances()).toEqual([30, 0]);
    await report(second!, 2);
    expect((await shop.readOrder(second!.id)).status).toBe('Cancelled');
    expect(await customer.balances()).toEqual([90, 0]);
  });

  it('pauses a subscription whose product was deleted', async () => {
    const [customer, milk] = [await shop.addCustomer(), await addMilk()];
    await customer.settle('payments-paymentWithCash', (await placeOrder(customer, milk, daily(3))).id);
    await store.transaction(tx => tx.delete(`products/${milk}`));
    await runUntil('01-04');
    expect(await deliveriesOf(customer)).toEqual([]);
    expect(await subscriptionsOf(customer)).toMatchObject([
      { active: false, orderCreated: 0, postponed: { day: `${shop.year}-01-02`, reason: 'deleted' } },
    ]);
  });

  it("gives each day's order to the default agent, and with the first one the purchase for its cash, without a push at midnight", async () => {
    const [customer, agent] = [await shop.addCustomer(), await shop.addCustomer()];
    await shop.merge(`users/${agent.uid}`, { role: 'deliveryAgent' });
    await shop.merge(`users/${customer.uid}`, { defaultDeliveryAgentId: agent.uid });
    const sendToUser = vi.spyOn(shop.server.backend.push, 'sendToUser');
    const [inCash, online] = [
      await placeOrder(customer, await addMilk(), daily(2)),
      await placeOrder(customer, await addMilk(), daily(2)),
    ];
    await customer.settle('payments-paymentWithCash', inCash.id);
    await payAttempt(customer, await customer.startOrderPayment('paytm', online.id));
    const readPurchase = () => shop.readOrder(inCash.id);
    expect(await readPurchase()).toMatchObject({
      firstDeliveryOn: fromShopTime(`${shop.year}-01-02`, '12:00', TIME_ZONE),
    });
    expect(await readPurchase()).not.toHaveProperty('deliveryAgentId');
    expect(nextStatuses(await readPurchase(), 'admin')).toEqual(['Cancelled']);

    await runUntil('01-02');
    expect(findAgentTask(await readPurchase())).toBe('cash');
    expect(await readPurchase()).not.toHaveProperty('firstDeliveryOn');
    const { orderId } = inCash;
    const deliveryLatLng = { lat: 9.9, lng: 76.2 };
    expect(await agent.call('delivery-startDelivery', { orderId, deliveryLatLng })).toMatchObject({
      success: false,
    });
    await agent.call('payments-updatePaymentComplete', { orderId });
    expect(findAgentTask(await readPurchase())).toBeUndefined();

    await runUntil('01-03');
    expect(sendToUser.mock.calls.filter(([uid]) => uid === agent.uid)).toEqual([]);
    const orders = [...(await deliveriesOf(customer)), await readPurchase()];
    expect(orders.map(({ deliveryAgentId }) => deliveryAgentId)).toEqual(Array(5).fill(agent.uid));
    expect(await shop.readOrder(online.id)).not.toHaveProperty('deliveryAgentId');
  });

  it('has the cash collected by the agent of the next day, unless it is collected with goods', async () => {
    const [anil, bina] = [await shop.addCustomer(), await shop.addCustomer()];
    for (const { uid } of [anil, bina]) await shop.merge(`users/${uid}`, { role: 'deliveryAgent' });
    const buy = async (others: string[]) => {
      const customer = await shop.addCustomer();
      const { id, orderId } = await placeOrder(customer, await addMilk(), daily(3), others);
      await customer.settle('payments-paymentWithCash', id);
      return { customer, id, orderId };
    };
    const [plan, planWithGoods] = [await buy([]), await buy([await shop.addProduct()])];
    /** Gives the newest day of both to an agent, and returns who collects the cash. */
    const assign = async ({ uid }: Customer) => {
      const collectors = [];
      for (const { customer, id } of [plan, planWithGoods]) {
        const { orderId } = (await deliveriesOf(customer)).at(-1)!;
        await callAsAdmin('orders-assignDeliveryAgent', { orderId, agentId: uid });
        collectors.push((await shop.readOrder(id)).deliveryAgentId);
      }
      return collectors;
    };

    await runUntil('01-02');
    expect(await assign(anil)).toEqual([anil.uid, undefined]);
    expect(await assign(bina)).toEqual([bina.uid, undefined]);
    await runUntil('01-03');
    expect(await assign(anil)).toEqual([anil.uid, undefined]);
    await anil.call('payments-updatePaymentComplete', { orderId: plan.orderId });
    await runUntil('01-04');
    expect(await assign(bina)).toEqual([anil.uid, undefined]);
  });

  it('asks the vendor who has the product on the day of the delivery', async () => {
    const [customer, milk] = [await shop.addCustomer(), await addMilk({ vendorId: 'ravi' })];
    await customer.settle('payments-paymentWithCash', (await placeOrder(customer, milk, daily(2))).id);
    await jumpTo('01-02');
    await shop.merge(`products/${milk}`, { vendorId: 'vera' });
    await jumpTo('01-03');
    expect((await deliveriesOf(customer)).map(({ vendorIds }) => vendorIds)).toEqual([['ravi'], ['vera']]);
  });

  it('delivers to the address as its customer has edited it, unless the shop does not deliver there', async () => {
    const customer = await shop.addCustomer();
    const path = `users/${customer.uid}/addresses/home`;
    await shop.set(path, homeAddress);
    const lines = [planLine(await addMilk(), daily(4))];
    const address = { ...homeAddress, id: 'home' };
    const fields = { autoConfirmOrder: true };
    const purchase = await customer.place(await customer.order({ lines, address, fields }));
    await customer.settle('payments-paymentWithCash', purchase.id);
    await shop.merge('features/delivery', {
      isAllowAllPincodes: false,
      deliveryPincodes: [{ pincode: '682001', cost: '0', active: true }],
    });
    const edits = [
      {},
      { address: '7, Hill Road', lat: 9.9, lng: 76.2 },
      { pincode: '110001' },
      { pincode: 5 },
    ];
    for (const [index, edit] of edits.entries()) {
      await shop.merge(path, { ...edit, createdAt: new Date() });
      await jumpTo(`01-0${index + 2}`);
    }
    expect(await deliveriesOf(customer)).toMatchObject([
      { address: { address: '12, Princess Street' } },
      {
        address: { address: '7, Hill Road' },
        deliveryLatLng: { lat: 9.9, lng: 76.2 },
        isPhoneVerified: false,
      },
      { address: { address: '12, Princess Street' } },
      { address: { address: '12, Princess Street' } },
    ]);
  });

  it('continues a subscription that has started before its order is confirmed', async () => {
    const customer = await shop.addCustomer();
    const purchase = await placeOrder(customer, await addMilk(), daily(2));
    await customer.settle('payments-paymentWithCash', purchase.id);
    await jumpTo('01-02');
    await shop.merge(`orders/${purchase.id}`, { status: 'Pending' });
    await setStatus(purchase, 'Confirmed');
    expect(await subscriptionsOf(customer)).toMatchObject([{ orderCreated: 1 }]);
  });

  it('refunds only what was not delivered when the purchase is cancelled, and cashback as cashback', async () => {
    const customer = await shop.addCustomer({ balance: 20, cashback: 40 });
    await shop.set('settings/wallet', { active: true, maxWalletAmntPerOrder: 100 });
    const purchase = await placeOrder(customer, await addMilk(), daily(4));
    const shares = { walletAmount: 20, cashbackAmount: 40 };
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id, shares));
    await runUntil('01-02');
    await setStatus(purchase, 'Cancelled');
    expect(await customer.balances()).toEqual([80, 10]);

    await runUntil('01-05');
    const deliveries = await deliveriesOf(customer);
    expect([deliveries.length, await subscriptionsOf(customer)]).toEqual([1, []]);
    await setStatus(deliveries[0]!, 'Cancelled');
    expect(await customer.balances()).toEqual([80, 40]);
  });

  it('collects no cash for a day that was cancelled or could not be supplied in full, and keeps the customer to the order', async () => {
    const customer = await shop.addCustomer({ balance: 70, cashback: 0 });
    const purchase = await placeOrder(customer, await addMilk(), daily(4, 2));
    await customer.settle('payments-paymentWithCash', purchase.id, { walletAmount: 70 });
    await runUntil('01-04');
    expect(await customer.cancel(purchase.id)).toMatchObject({ success: false });
    const [, halfPaid, unpaid] = await deliveriesOf(customer);
    const isDue = async () => (await deliveriesOf(customer)).map(awaitsPurchasePayment);
    expect(await isDue()).toEqual([false, true, true]);
    await setStatus(halfPaid!, 'Cancelled');
    const unavailable = { 0: 1 };
    await callAsAdmin('orders-saveUnavailableProducts', { orderId: unpaid!.orderId, unavailable });
    expect(await isDue()).toEqual([false, false, true]);
    expect(orderBalance(await shop.readOrder(purchase.id)).cashToCollect).toBe(240 - 60 - 30 - 70);

    await setStatus(purchase, 'Dispatched', 'Delivered');
    await runUntil('01-05');
    expect(await isDue()).toEqual([false, false, false, false]);
    expect(await customer.balances()).toEqual([0, 0]);
    expect((await deliveriesOf(customer)).map(refundableAmount)).toEqual([60, 0, 30, 60]);
    expect((await deliveriesOf(customer)).map(owedByHand)).toEqual([0, 0, 0, 0]);
    expect(refundableAmount(await shop.readOrder(purchase.id))).toBe(0);
  });

  it('collects the cash of the days that go on if staff have recorded it by mistake, and noticed it later', async () => {
    const customer = await shop.addCustomer();
    const purchase = await placeOrder(customer, await addMilk(), daily(4));
    const { id, orderId } = purchase;
    await customer.settle('payments-paymentWithCash', id);
    await callAsAdmin('payments-updatePaymentComplete', { orderId });
    await runUntil('01-03');
    const [first, second] = await deliveriesOf(customer);
    await setStatus(first!, 'Dispatched', 'Delivered');
    await setStatus(second!, 'Cancelled');
    expect((await deliveriesOf(customer)).map(owedByHand)).toEqual([0, 30]);

    const takeBack = {
      orderId,
      amount: answerableAmounts(await shop.readOrder(id)).takenBack,
      answer: 'takenBack',
    };
    expect(await callAsAdmin('payments-reviewManualPayment', takeBack)).toEqual({ success: true });
    expect((await deliveriesOf(customer)).map(owedByHand)).toEqual([0, 0]);
    expect(orderBalance(await shop.readOrder(id))).toMatchObject({ cashToCollect: 90, isPaid: false });

    await callAsAdmin('payments-updatePaymentComplete', { orderId });
    await runUntil('01-05');
    const deliveries = await deliveriesOf(customer);
    expect(deliveries.map(refundableAmount)).toEqual([30, 0, 30, 30]);
    expect(deliveries.map(owedByHand)).toEqual([0, 0, 0, 0]);
  });

  it('pays for every day of two plans, although their rounded prices exceed that of the order', async () => {
    const customer = await shop.addCustomer();
    const milks = [await addMilk({ prodPrice: 10.04 }), await addMilk({ prodPrice: 10.04 })];
    const lines = milks.map(id => planLine(id, daily(3)));
    const purchase = await customer.place(
      await customer.order({ lines, fields: { autoConfirmOrder: true } }),
    );
    // Each plan costs 24.096.
    expect(purchase.totalAmountToPaid).toBe(48.19);
    await customer.settle('payments-paymentWithCash', purchase.id);
    await runUntil('01-04');
    await setStatus(purchase, 'Dispatched', 'Delivered');
    const deliveries = await deliveriesOf(customer);
    expect(deliveries.map(refundableAmount)).toEqual(deliveries.map(order => order.totalAmountToPaid));
    expect(roundMoney(sum(deliveries.map(refundableAmount)))).toBe(48.19);
  });

  it('collects no cash for a day that was returned before, and refunds what the wallet has paid of it', async () => {
    const customer = await shop.addCustomer({ balance: 40, cashback: 0 });
    const purchase = await placeOrder(customer, await addMilk(), daily(3));
    await customer.settle('payments-paymentWithCash', purchase.id, { walletAmount: 40 });
    await runUntil('01-03');
    const day = (await deliveriesOf(customer))[1]!;
    await setStatus(day, 'Dispatched', 'Delivered');
    const refund = { order: { id: day.id }, refundAmount: 30 };
    expect(await callAsAdmin('orders-returnOrderByAdmin', refund)).toEqual({ status: true });

    expect(await customer.balances()).toEqual([10, 0]);
    expect(orderBalance(await shop.readOrder(purchase.id)).cashToCollect).toBe(90 - 40 - 20);

    await setStatus(purchase, 'Dispatched', 'Delivered');
    await runUntil('01-04');
    expect((await deliveriesOf(customer)).map(refundableAmount)).toEqual([30, 0, 30]);
    expect(await customer.balances()).toEqual([10, 0]);
  });

  it('refunds the other unavailable items of a purchase in full, but never its subscription', async () => {
    const customer = await shop.addCustomer();
    const purchase = await placeOrder(customer, await addMilk(), daily(2), [await shop.addProduct()]);
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id));
    await runUntil('01-02');
    const mark = (unavailable: object) =>
      callAsAdmin('orders-saveUnavailableProducts', { orderId: purchase.orderId, unavailable });
    await expect(mark({ 0: 1 })).rejects.toMatchObject({ code: 'invalid' });
    await mark({ 1: 1 });
    await expect.poll(customer.balances, { timeout: 20_000 }).toEqual([119.99, 0]);
    await runUntil('01-03');
    expect((await deliveriesOf(customer)).map(refundableAmount)).toEqual([30, 30]);
  });

  it('completes the purchase of a subscription when its last day is ordered', async () => {
    const customer = await shop.addCustomer();
    const { id } = await placeOrder(customer, await addMilk(), daily(2));
    await payAttempt(customer, await customer.startOrderPayment('paytm', id));
    await runUntil('01-02');
    const statusOf = async () => (await shop.readOrder(id)).status;
    expect(await statusOf()).toBe('Confirmed');
    await runUntil('01-03');
    await expect.poll(statusOf, { timeout: 20_000 }).toBe('Delivered');
  });

  it('leaves the purchase of a subscription that its customer has removed to staff, who refund its other days', async () => {
    const customer = await shop.addCustomer();
    const purchase = await placeOrder(customer, await addMilk(), daily(2));
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id));
    await runUntil('01-02');
    await customer.call('subscriptions-remove', { id: (await subscriptionsOf(customer))[0]!.id });
    await runUntil('01-03');
    expect((await shop.readOrder(purchase.id)).status).toBe('Confirmed');
    await setStatus(purchase, 'Cancelled');
    expect(await customer.balances()).toEqual([30, 0]);
  });

  it('makes the deliveries of a cash plan due when the purchase is cancelled before its cash is collected', async () => {
    const customer = await shop.addCustomer({ balance: 40, cashback: 0 });
    const purchase = await placeOrder(customer, await addMilk(), daily(4));
    await customer.settle('payments-paymentWithCash', purchase.id, { walletAmount: 40 });
    await runUntil('01-04');
    await setStatus(purchase, 'Cancelled');
    const deliveries = await deliveriesOf(customer);
    expect(deliveries.map(order => orderBalance(order).cashToCollect)).toEqual([0, 20, 30]);

    await setStatus(deliveries[1]!, 'Dispatched', 'Delivered');
    await setStatus(deliveries[2]!, 'Cancelled');
    expect((await deliveriesOf(customer)).map(refundableAmount)).toEqual([30, 30, 0]);
    expect(await customer.balances()).toEqual([0, 0]);
  });

  it('refunds a day at its price after the coupon and the membership, and never more than was paid in all', async () => {
    const customer = await shop.addCustomer();
    const planConfig = { discount: 10, validTill: `${shop.year + 1}-01-01T00:00:00Z` };
    await shop.merge(`users/${customer.uid}`, { membership: { isMember: true, planConfig } });
    await shop.set('features/coupons/codes/save', {
      ...{
        name: 'SAVE',
        type: 'flat',
        amount: 50,
        maxDiscount: 0,
        minOrderAmount: 0,
        notApplicableProducts: [],
      },
      ...{ qty: 1, usage: 0, perUser: 1, validUpto: `${shop.year}-12-31`, createdAt: new Date() },
    });
    const tea = await shop.addProduct({ prodPrice: 110 });
    const purchase = await placeOrder(customer, await addMilk(), daily(3), [tea], 'SAVE');
    // (90 + 110 - 50) less 10 %. The plan's part is 90 / 200 of that.
    expect(purchase.totalAmountToPaid).toBe(135);
    await payAttempt(customer, await customer.startOrderPayment('paytm', purchase.id));
    await runUntil('01-03');
    const [first, second] = await deliveriesOf(customer);
    await setStatus(first!, 'Cancelled');
    expect(await customer.balances()).toEqual([20.25, 0]);
    await setStatus(purchase, 'Cancelled', 'Cancelled');
    await setStatus(second!, 'Cancelled');
    expect(await customer.balances()).toEqual([135, 0]);
  });

  it('moves a delivery when the shop stops delivering on its weekday', async () => {
    const customer = await shop.addCustomer();
    const { id } = await placeOrder(customer, await addMilk(), daily(2));
    await customer.settle('payments-paymentWithCash', id);
    const deliveryDays = weekdays.filter(day => day !== 'Tuesday');
    await shop.merge('features/delivery', { isDeliverySchedule: true, deliveryDays });
    await runUntil('01-05');
    const days = (await deliveriesOf(customer)).map(({ scheduledDate }) => dayOf(scheduledDate));
    expect(days).toEqual(['01-03', '01-04']);
  });

  it('tells staff what was paid for a subscription that its customer has removed', async () => {
    const customer = await shop.addCustomer({ balance: 40, cashback: 0 });
    const purchase = await placeOrder(customer, await addMilk(), daily(4));
    await customer.settle('payments-paymentWithCash', purchase.id, { walletAmount: 40 });
    await runUntil('01-03');
    const { id } = (await subscriptionsOf(customer))[0]!;
    await customer.call('subscriptions-remove', { id });
    expect(await subscriptionsOf(customer)).toMatchObject([{ ended: { paid: 40 }, orderCreated: 2 }]);
    // The cash is collected without this day.
    await setStatus((await deliveriesOf(customer))[1]!, 'Cancelled');
    await setStatus(purchase, 'Dispatched', 'Delivered');
    expect(await subscriptionsOf(customer)).toMatchObject([{ ended: { paid: 90 }, orderCreated: 2 }]);
  });

  it('takes no cash if the shop allows none for subscriptions', async () => {
    await shop.merge('settings/subscription', { isCashAllowed: false });
    const customer = await shop.addCustomer();
    const { id } = await placeOrder(customer, await addMilk(), daily(2));
    await expect(customer.settle('payments-paymentWithCash', id)).rejects.toThrow('mode-not-offered');
  });
});

describe('direct checkout', () => {
  const buildRequest = (productId: string, changes: object = {}): SubscriptionRequest => ({
    ...createPlan(daily(2)),
    product: { productId },
    address: homeAddress,
    billingAddress: homeAddress,
    amountPayable: 60,
    ...changes,
  });
  const payWithCash = (customer: Customer, plan: SubscriptionRequest, requestId: string = randomUUID()) =>
    customer.call('subscriptions-payWithCash', { plan, requestId });

  const buildPurpose = (productId: string) =>
    ({ type: 'subscription', requestId: randomUUID(), plan: buildRequest(productId) }) as const;

  it.each(['razorpay', 'paytm'] as const)(
    'starts a subscription only when %s has the money, and refunds a cancelled day',
    async gateway => {
      const customer = await shop.addCustomer();
      const purpose = buildPurpose(await addMilk());
      const { attemptId } = await customer.start({ gateway, amount: 60, purpose });
      expect([await customer.check(attemptId), await subscriptionsOf(customer)]).toEqual(['pending', []]);
      await payAttempt(customer, attemptId);
      await payAttempt(customer, attemptId);
      expect(await subscriptionsOf(customer)).toMatchObject([
        { totalMrp: 75, offerDiscount: 15, discount: 20, payment: { completed: true, mode: gateway } },
      ]);
      await runUntil('01-02');
      await setStatus((await deliveriesOf(customer))[0]!, 'Cancelled');
      expect(await customer.balances()).toEqual([30, 0]);
    },
  );

  it('starts one subscription for a checkout, and refunds what is paid for it again', async () => {
    const customer = await shop.addCustomer();
    const purpose = buildPurpose(await addMilk());
    const start = (gateway: 'razorpay' | 'paytm') => customer.start({ gateway, amount: 60, purpose });
    const [first, second] = [await start('paytm'), await start('paytm')];
    await shop.sandbox.pay(second.attemptId);
    // The phone has not heard of the payment, and the customer tries another gateway.
    expect(await start('razorpay')).toEqual({ attemptId: second.attemptId, isPaid: true });
    await shop.sandbox.pay(first.attemptId);
    expect(await customer.check(first.attemptId)).toBe('failed');
    await expect.poll(async () => (await shop.readAttempt(first.attemptId)).status).toBe('refunded');

    const cash = { type: 'subscription', requestId: 'cash', plan: purpose.plan } as const;
    const late = await customer.start({ gateway: 'paytm', amount: 60, purpose: cash });
    await payWithCash(customer, cash.plan, cash.requestId);
    await expect(customer.start({ gateway: 'paytm', amount: 60, purpose: cash })).rejects.toThrow(
      'not-payable',
    );
    await shop.sandbox.pay(late.attemptId);
    expect(await customer.check(late.attemptId)).toBe('failed');
    expect(await subscriptionsOf(customer)).toHaveLength(2);
  });

  it('starts one cash subscription for a repeated request, and collects a pack’s price at each delivery', async () => {
    const customer = await shop.addCustomer();
    const priceList = [{ weight: '6', price: 10, discountedPrice: 9, totalQuantity: '5' }];
    const eggs = await addMilk({ isPriceList: true, variantType: 'pieces', priceList } as Partial<Product>);
    const plan = buildRequest(eggs, { product: { productId: eggs, variantValue: '6' }, amountPayable: 96 });
    await Promise.all([payWithCash(customer, plan, 'same'), payWithCash(customer, plan, 'same')]);
    await runUntil('01-02');
    expect(await deliveriesOf(customer)).toMatchObject([
      { totalAmountToPaid: 48, payment: { completed: false, mode: 'cash', details: { amount: 48 } } },
    ]);
    expect((await store.read(`products/${eggs}`))?.priceList?.[0]?.totalQuantity).toBe('4');
  });

  it('keeps a prepaid subscription for staff when its customer removes it, and deletes one that is paid per delivery', async () => {
    const customer = await shop.addCustomer();
    const purpose = buildPurpose(await addMilk());
    await payAttempt(customer, (await customer.start({ gateway: 'paytm', amount: 60, purpose })).attemptId);
    await payWithCash(customer, purpose.plan);
    await runUntil('01-02');
    const owner = asCaller(store, { ...callers.shopper, uid: customer.uid });
    const [first, second] = await subscriptionsOf(customer);
    for (const { id } of [first!, second!, first!])
      expect(await customer.call('subscriptions-remove', { id })).toEqual({ success: true });

    const [kept, ...others] = await subscriptionsOf(customer);
    expect(others).toEqual([]);
    expect(kept).toMatchObject({
      payment: { mode: 'paytm' },
      ended: { paid: 60 },
      orderCreated: 1,
      totalDeliveries: 2,
    });
    expect(await owner.list('subscriptions')).toEqual([]);
    await expect(owner.update(`subscriptions/${kept!.id}`, { active: true })).rejects.toThrow();
    await jumpTo('01-05');
    expect(await deliveriesOf(customer)).toHaveLength(2);
  });

  it.each<[string, request: object, error: string, documents?: Record<string, object>]>([
    ['a lower price', { amountPayable: 1 }, 'order-changed'],
    ['a plan that is too short', { totalDeliveries: 1, amountPayable: 30 }, 'order-changed'],
    [
      'units that do not fit the plan',
      { qtyPerDay: 2, totalDeliveries: 5, amountPayable: 150 },
      'order-changed',
    ],
    ['no valid weekday', { type: 'weekly', totalWeeks: 2, deliveryDays: ['Someday'] }, 'order-changed'],
    ['an unknown type', { type: 'hourly' }, 'plan.type'],
    ['a huge quantity', { qtyPerDay: 1e9, totalDeliveries: 2e9 }, 'plan.qtyPerDay'],
    ['no address', { address: {} }, 'plan.address'],
    ['a path as the product', { product: { productId: 'a/options/b' } }, 'plan.product'],
    ['subscriptions that are off', {}, 'order-changed', { 'settings/subscription': { isActive: false } }],
    [
      'cash that is not allowed',
      {},
      'mode-not-offered',
      { 'settings/subscription': { isCashAllowed: false } },
    ],
    ['cash that the shop has switched off', {}, 'mode-not-offered', { 'payment/info': { isCod: false } }],
    [
      'a pincode that is not served',
      {},
      'not-deliverable',
      { 'features/delivery': { isAllowAllPincodes: false } },
    ],
  ])('rejects %s', async (_, changes, error, documents = {}) => {
    const customer = await shop.addCustomer();
    for (const [path, fields] of Object.entries(documents)) await shop.merge(path, fields);
    await expect(payWithCash(customer, buildRequest(await addMilk(), changes))).rejects.toThrow(error);
  });
});

describe('access', () => {
  const owner = { ...callers.shopper, uid: 'owner' };
  const succeeds = (operation: Promise<unknown>) =>
    operation.then(
      result => result !== null,
      () => false,
    );

  it.each<[string, Caller, canManage: boolean, canConfigure: boolean]>([
    ['the owner', owner, true, false],
    ['an administrator', callers.admin, true, true],
    ['a manager with the permission', managerOf('product-subscriptions'), true, true],
    ['another manager', managerOf('admin-orders'), false, false],
    ['another shopper', callers.shopper, false, false],
    ['an agent', callers.agent, false, false],
    ['a vendor', callers.vendor, false, false],
    ['a guest', guest, false, false],
  ])('limits what %s can do', async (_, caller, canManage, canConfigure) => {
    const path = 'subscriptions/milk';
    const progress = { ordersAt: ['2027-01-02'], orderCreated: 0, qtyPerDay: 1 };
    await shop.set(path, { userId: owner.uid, active: true, ...progress });
    const client = asCaller(store, caller);
    const listed = await client.list('subscriptions').catch(() => []);
    expect(listed).toHaveLength(Number(canManage));
    for (const fields of [
      { orderCreated: 2 },
      { 'payment.completed': true },
      { userId: 'me' },
      { active: 'yes' },
    ])
      expect(await succeeds(client.update(path, fields))).toBe(false);
    expect(await succeeds(client.set('subscriptions/free', { userId: caller.uid, active: true }))).toBe(
      false,
    );
    expect(await succeeds(client.update(path, { active: false }))).toBe(canManage);
    const remove = () =>
      callFunction(
        'subscriptions-remove',
        { id: 'milk' },
        {
          caller,
          backend: shop.server.backend,
          clientIp: '',
          connectionSignal: new AbortController().signal,
        },
      );
    await succeeds(remove());
    expect((await store.read(path))?.ended !== undefined).toBe(canManage);
    expect(await succeeds(client.delete(path))).toBe(false);

    const save = (changes: object) =>
      succeeds(client.set('settings/subscription', { ...subscriptionSettings, ...changes }));
    expect(await save({ isActive: false })).toBe(canConfigure);
    for (const dailyDeliveries of [{ min: 3, max: 2 }, { min: 0.5, max: 2 }, { min: 1, max: 1e6 }, null])
      expect(await save({ dailyDeliveries })).toBe(false);
  });
});
