import { expect, it } from 'vitest';
import {
  answerableAmounts,
  isBillable,
  orderBalance,
  owedByHand,
  priceRefunds,
} from '#domain/order/order-balance';
import { builtInEnvironment } from '#domain/config/environment';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { paymentProofPath } from '../payments/payments.uploads.ts';
import { daily, startSubscriptionShop } from '../subscriptions/testing/subscription-shop.ts';
import { buildCreditNote, buildInvoice } from './build-invoice.ts';
import { loadInvoiceLanguage } from './invoice-labels.ts';
import type { Invoice } from './invoice.ts';
import { isCredited, readInvoicedOrder } from './order-documents.ts';

const shop = await startSubscriptionShop();
const admin = await shop.addCustomer();
await shop.merge(`users/${admin.uid}`, { role: 'admin' });
await shop.merge('payment/info', { upiManual: { active: true, upiId: 'shop@upi', qrCode: '' } });
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;

async function describeShop() {
  const payment = await readSettings(shop.store, 'payment/info');
  return { environment: builtInEnvironment, store: {}, payment, ...(await loadInvoiceLanguage(shop.store)) };
}
const totalOf = ({ summary }: Invoice) => summary.find(({ isTotal }) => isTotal)?.amount ?? NaN;

const payOnline = async (customer: Customer, id: string, isPartial: boolean) => {
  if (isPartial) await shop.merge('payment/info', { codPercentage: 50 });
  const attempt = await customer.startOrderPayment('razorpay', id, { isPartial });
  await shop.sandbox.pay(attempt);
  await customer.check(attempt);
};
const collectCash = async (id: string) =>
  admin.call('payments-updatePaymentComplete', { orderId: (await shop.readOrder(id)).orderId });

/** Each way to pay 300, and how much of it the shop has verifiably received. */
const ways: Record<string, [verified: number, pay: (customer: Customer, id: string) => Promise<unknown>]> = {
  wallet: [
    300,
    (customer, id) => customer.settle('payments-completePaymentWithWallet', id, { walletAmount: 300 }),
  ],
  gateway: [300, (customer, id) => payOnline(customer, id, false)],
  'half online, half cash': [
    150,
    async (customer, id) => {
      await payOnline(customer, id, true);
      await collectCash(id);
    },
  ],
  cash: [
    0,
    async (customer, id) => {
      await customer.settle('payments-paymentWithCash', id);
      await collectCash(id);
    },
  ],
  'accepted proof': [
    0,
    async (customer, id) => {
      await shop.set(paymentProofPath(id), { url: 'proof' });
      const { order } = await shop.choose(await shop.readOrder(id));
      await customer.call('payments-completeManualPayment', {
        order,
        mode: 'upiManual',
        screenshot: 'proof',
      });
      const answer = { orderId: order.orderId, amount: 300, answer: 'accepted' };
      await admin.call('payments-reviewManualPayment', answer);
    },
  ],
};

const events = {
  cancelled: undefined,
  'returned in full, to the wallet': { refundAmount: 300, toWallet: true },
  'returned in full, in another way': { refundAmount: 300, toWallet: false },
  'returned in part, to the wallet': { returned: { 0: 1 }, refundAmount: 100, toWallet: true },
  'returned in part, in another way': { returned: { 0: 1 }, refundAmount: 100, toWallet: false },
};

const cases = Object.keys(ways).flatMap(way => Object.keys(events).map(event => [way, event] as const));

it.each(cases)('accounts for an order that was paid by %s and %s', async (way, event) => {
  await shop.merge('payment/info', { codPercentage: 100 });
  const customer = await shop.addCustomer({ balance: 300, cashback: 0 });
  const product = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' });
  const fields = { autoConfirmOrder: true };
  const { id, orderId } = await customer.place(await customer.order({ items: [[product, 3]], fields }));
  const [verified, pay] = ways[way]!;
  await pay(customer, id);
  const [before] = await customer.balances();

  const refund = events[event as keyof typeof events];
  if (!refund) await moveOrder(admin, { orderId }, 'Cancelled');
  else {
    await moveOrder(admin, { orderId }, 'Dispatched', 'Delivered');
    const request = { order: { id }, ...refund };
    for (const sent of [request, request])
      expect(await admin.call('orders-returnOrderByAdmin', sent)).toEqual({ status: true });
  }

  const amount = refund?.refundAmount ?? 300;
  const credited = refund ? (refund.toWallet ? amount : 0) : verified;
  const summarize = async () => {
    const order = { ...(await shop.readOrder(id)), id };
    const [balance] = await customer.balances();
    const note = buildCreditNote(order, await readInvoicedOrder(order, shop.store), await describeShop());
    return {
      kept: orderBalance(order).price,
      owed: owedByHand(order),
      toWallet: roundMoney(balance - before),
      refunds: priceRefunds(order),
      credited: totalOf(note),
      stock: await shop.stockOf(product),
    };
  };
  const expected = { kept: 300 - amount, credited: amount, stock: String(amount / 100) };
  const byHand = amount - credited;
  const refunds = { toWallet: credited, byHand };
  expect(await summarize()).toEqual({ ...expected, owed: byHand, toWallet: credited, refunds });
  // Staff can lower the amount until it has gone back.
  for (const corrected of [99, 0, amount]) {
    const request = { order: { id }, ...refund, refundAmount: corrected };
    const status = refund !== undefined && (byHand > 0 || corrected === amount);
    expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status });
    if (status && byHand)
      expect(await summarize()).toMatchObject({
        ...{ kept: 300 - corrected, owed: corrected, credited: corrected },
      });
  }
  expect(await summarize()).toEqual({ ...expected, owed: byHand, toWallet: credited, refunds });
  if (!byHand) return;
  // What is owed stays listed until somebody settles it.
  const settle = { orderId, amount: byHand, outcome: 'paidBack' };
  expect(await admin.call('orders-recordManualRefund', settle)).toEqual({ success: true });
  expect(await summarize()).toEqual({ ...expected, owed: 0, toWallet: credited, refunds });
});

it('pays back a part of what has arrived for an order whose cash has not', async () => {
  const customer = await shop.addCustomer();
  const product = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' });
  const fields = { autoConfirmOrder: true };
  const { id, orderId } = await customer.place(await customer.order({ items: [[product, 3]], fields }));
  await payOnline(customer, id, true);
  await moveOrder(admin, { orderId }, 'Dispatched', 'Delivered');
  await admin.call('payments-reviewManualPayment', { orderId, amount: 150, answer: 'takenBack' });
  const owed = async () => owedByHand(await shop.readOrder(id));
  for (const refundAmount of [250, 0, 150, 300, 210]) {
    const request = { order: { id }, refundAmount, toWallet: false };
    expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
    expect(await owed()).toBe(Math.max(0, refundAmount - 150));
  }
  await admin.call('orders-recordManualRefund', { orderId, amount: 60, outcome: 'toWallet' });
  expect([await owed(), await customer.balances()]).toEqual([0, [60, 0]]);
});

it('collects all that is due again after a return, whatever has gone back to the wallet before', async () => {
  await shop.merge('payment/info', { codPercentage: 100 });
  const customer = await shop.addCustomer({ balance: 100, cashback: 0 });
  const product = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' });
  const fields = { autoConfirmOrder: true };
  const { id, orderId } = await customer.place(await customer.order({ items: [[product, 3]], fields }));
  await customer.settle('payments-paymentWithCash', id, { walletAmount: 100 });
  await moveOrder(admin, { orderId }, 'Dispatched', 'Delivered');
  const request = { order: { id }, returned: { 0: 1 }, refundAmount: 100 };
  expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
  await admin.call('payments-reviewManualPayment', { orderId, amount: 200, answer: 'takenBack' });
  expect(orderBalance(await shop.readOrder(id)).due).toBe(200);
  await payOnline(customer, id, false);
  expect((await shop.readOrder(id)).ledger?.paid?.online).toBe(200);
  expect(orderBalance(await shop.readOrder(id))).toMatchObject({ due: 0, price: 200 });
});

type Step =
  | 'paid'
  | 'taken back'
  | 'one missing'
  | 'both missing'
  | 'cancelled'
  | 'delivered'
  | 'one back'
  | 'purchase cancelled';

/** Two days with two units each, at 30. The credit note lists what the purchase has invoiced and the customer does not keep. */
it.each<[steps: Step[], kept: number, credited: number]>([
  [['paid', 'delivered'], 2, 0],
  [['paid', 'both missing'], 0, 2],
  [['paid', 'one missing', 'delivered'], 1, 1],
  [['paid', 'one missing', 'delivered', 'one back'], 0, 2],
  [['both missing', 'paid'], 0, 0],
  [['one missing', 'paid', 'delivered'], 1, 0],
  [['one missing', 'paid', 'delivered', 'one back'], 0, 1],
  [['one missing', 'delivered', 'one back', 'paid'], 0, 1],
  [['delivered', 'one back', 'paid'], 1, 1],
  [['delivered', 'one back', 'one back', 'paid'], 0, 2],
  [['delivered', 'one back', 'paid', 'one back'], 0, 2],
  [['delivered', 'one back', 'paid', 'taken back', 'one back', 'paid'], 0, 2],
  [['paid', 'delivered', 'one back', 'taken back', 'paid'], 1, 1],
  [['paid', 'one missing', 'taken back', 'delivered', 'paid'], 1, 1],
  [['delivered', 'one back', 'purchase cancelled'], 1, 1],
  [['delivered', 'one back', 'one back', 'purchase cancelled'], 0, 2],
  [['paid', 'one missing', 'taken back', 'cancelled', 'paid'], 0, 0],
  [['paid', 'one missing', 'cancelled', 'taken back', 'paid'], 0, 2],
])("charges for what the customer keeps of a subscription's day: %j", async (steps, kept, credited) => {
  await shop.reset();
  const customer = await shop.addCustomer();
  const { id } = await shop.placeOrder(customer, await shop.addMilk({ gst: 0 }), daily(2, 2));
  await customer.settle('payments-paymentWithCash', id);
  await shop.runUntil('01-03');
  const [day, other] = await shop.deliveriesOf(customer);
  const { id: dayId, orderId } = day!;
  const lack = (units: number) =>
    admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: units } });
  const takeBack = async () => {
    const purchase = await shop.readOrder(id);
    const amount = answerableAmounts(purchase).takenBack;
    const answer = { orderId: purchase.orderId, amount, answer: 'takenBack' };
    expect(await admin.call('payments-reviewManualPayment', answer)).toEqual({ success: true });
  };
  const giveBack = async () => {
    const units = ((await shop.readOrder(dayId)).returned?.[0] ?? 0) + 1;
    const request = { order: { id: dayId }, returned: { 0: units }, refundAmount: 30 * units };
    expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
  };
  const run: Record<Step, () => Promise<unknown>> = {
    paid: () => collectCash(id),
    'taken back': takeBack,
    'one missing': () => lack(1),
    'both missing': () => lack(2),
    cancelled: () => moveOrder(admin, day!, 'Cancelled'),
    delivered: () => moveOrder(admin, day!, 'Dispatched', 'Delivered'),
    'one back': giveBack,
    'purchase cancelled': async () => moveOrder(admin, await shop.readOrder(id), 'Cancelled'),
  };
  for (const step of steps) await run[step]();
  await moveOrder(admin, other!, 'Dispatched', 'Delivered');

  const seller = await describeShop();
  const purchase = await shop.readOrder(id);
  const order = await shop.readOrder(dayId);
  const orders = [order, await shop.readOrder(other!.id), purchase];
  // A day that its purchase does not pay for has an invoice of its own, unless it was called off.
  const invoiced = orders.filter(each => !each.subscription?.purchaseOrderId && isBillable(each));
  const notes = orders.map(each => {
    const against = each.subscription?.purchaseOrderId ? purchase : each;
    return isCredited(each) && invoiced.includes(against)
      ? buildCreditNote(each, against, seller)
      : undefined;
  });
  const noteTotals = notes.map(note => (note ? totalOf(note) : 0));
  const units = sum(notes[0]?.lines.map(({ quantity = 0 }) => quantity) ?? []);
  expect([!!notes[0], units, noteTotals[0]]).toEqual([credited > 0, credited, 30 * credited]);

  const price = 30 * (2 + kept);
  expect(sum(invoiced.map(each => totalOf(buildInvoice(each, seller)))) - sum(noteTotals)).toBe(price);
  // The last payment was only for what the customer keeps.
  if (steps.at(-1) === 'paid') expect(owedByHand(order)).toBe(0);
  const paidBack = owedByHand(order) + (await customer.balances())[0];
  const paid = invoiced.map(each => (each.ledger!.paid?.other ?? 0) + orderBalance(each).due);
  expect(sum(paid) - paidBack).toBe(price);
});
