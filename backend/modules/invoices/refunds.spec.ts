import { expect, it } from 'vitest';
import { orderBalance, owedByHand, priceRefunds } from '#domain/order/order-balance';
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

/** Two days with two units each, at 30. */
it.each<
  [
    what: string,
    isPaid: boolean,
    missing: number,
    returned: number,
    credited: [units: number, total: number] | undefined,
  ]
>([
  ['was supplied in full', true, 0, 0, undefined],
  ['could not be supplied', true, 2, 0, [2, 60]],
  ['lacked one of two units', true, 1, 0, [1, 30]],
  ['lacked one unit, and the other one came back', true, 1, 1, [2, 60]],
  ['could not be supplied before the purchase was paid', false, 2, 0, undefined],
  ['lacked one unit before the purchase was paid', false, 1, 0, undefined],
  ['lacked one unit before the purchase was paid, and the other one came back', false, 1, 1, [1, 30]],
])(
  "credits what its purchase has invoiced of a subscription's day that %s",
  async (_, isPaid, missing, returned, credited) => {
    await shop.reset();
    const customer = await shop.addCustomer();
    const purchase = await shop.placeOrder(customer, await shop.addMilk({ gst: 0 }), daily(2, 2));
    const { id } = purchase;
    await customer.settle('payments-paymentWithCash', id);
    if (isPaid) await collectCash(id);
    await shop.runUntil('01-03');
    const [day, other] = await shop.deliveriesOf(customer);
    if (missing)
      await admin.call('orders-saveUnavailableProducts', {
        orderId: day!.orderId,
        unavailable: { 0: missing },
      });
    if (!isPaid) await collectCash(id);
    if (missing < 2) await moveOrder(admin, day!, 'Dispatched', 'Delivered');
    await moveOrder(admin, other!, 'Dispatched', 'Delivered');
    const request = { order: { id: day!.id }, returned: { 0: returned }, refundAmount: 30 * returned };
    if (returned) expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });

    const [order, invoiced] = [await shop.readOrder(day!.id), await shop.readOrder(id)];
    const seller = await describeShop();
    const note = isCredited(order) ? buildCreditNote(order, invoiced, seller) : undefined;
    expect(note && [sum(note.lines.map(({ quantity = 0 }) => quantity)), totalOf(note)]).toEqual(credited);
    // The customer has paid for what is left.
    const paidBack = owedByHand(order) + (await customer.balances())[0];
    const paid = invoiced.ledger!.paid!.other! - paidBack;
    expect(totalOf(buildInvoice(invoiced, seller)) - (note ? totalOf(note) : 0)).toBe(paid);
    expect(paid).toBe(30 * (4 - missing - returned));
  },
);
