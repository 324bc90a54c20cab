import { beforeEach, expect, it } from 'vitest';
import { builtInEnvironment } from '#domain/config/environment';
import type { CartItem } from '#domain/cart/cart-item';
import type { LineCounts } from '#domain/order/edit-order';
import { orderBalance, owedByHand } from '#domain/order/order-balance';
import { calcReturnPrice, hasReturnableItems } from '#domain/order/returned-items';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import { readSettings } from '#domain/settings/read-settings';
import { buildCreditNote } from '../../invoices/build-invoice.ts';
import { loadInvoiceLanguage } from '../../invoices/invoice-labels.ts';
import { isCredited, readInvoicedOrder } from '../../invoices/order-documents.ts';
import { daily, planLine, startSubscriptionShop } from '../../subscriptions/testing/subscription-shop.ts';

const shop = await startSubscriptionShop();
const { callAsAdmin, deliveriesOf, readOrder, runUntil, setStatus, subscriptionsOf } = shop;
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;

const plan = { months: 12, price: 400, discountedPrice: 400 };
beforeEach(async () => {
  await shop.reset();
  await shop.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
  await shop.set('features/membership', { active: true, name: 'Club', plans: [plan] });
  await shop.merge('payment/info', { custom: { active: true, name: 'Bank transfer' } });
});

const membership = { orderType: 'membership', quantity: 1, membershipSettings: { plan } } as const;

interface Kind {
  total: number;
  /** What comes back first, what it costs, and how many units the credit note lists. */
  first?: [returned: LineCounts, price: number, units: number];
  all: [returned: LineCounts, price: number, units: number];
  /** Days that the customer keeps leave the purchase delivered. */
  keepsDays?: true;
  plans?: Partial<CartItem>[];
  milk?: [days: number, qtyPerDay: number];
  tea?: number;
}

/** Tea costs 100, a unit of milk 30, the membership 400 and the delivery 40. */
const kinds: Record<string, Kind> = {
  goods: { tea: 2, total: 240, first: [{ 0: 1 }, 100, 1], all: [{ 0: 2 }, 240, 2] },
  // A membership alone needs no delivery.
  'goods with a membership': {
    ...{ plans: [membership], tea: 1, total: 540 },
    ...{ first: [{ 1: 1 }, 140, 1], all: [{ 0: 1, 1: 1 }, 540, 2] },
  },
  // One of three days has an order.
  'goods with a subscription': {
    ...{ milk: [3, 1], tea: 1, total: 230, keepsDays: true },
    ...{ first: [{ 1: 1 }, 100, 1], all: [{ 0: 1, 1: 1 }, 160, 3] },
  },
  'a subscription with goods': {
    ...{ milk: [3, 1], tea: 1, total: 230, keepsDays: true },
    ...{ first: [{ 0: 1 }, 60, 2], all: [{ 0: 1, 1: 1 }, 160, 3] },
  },
  'a membership alone': { plans: [membership], total: 400, all: [{ 0: 1 }, 400, 1] },
  'a day of a subscription': { milk: [3, 2], total: 60, first: [{ 0: 1 }, 30, 1], all: [{ 0: 2 }, 60, 2] },
};

/** Returns the ids of a delivered order, of the one that is paid for it, and of its tea or milk. */
async function deliver(customer: Customer, name: string, isPaid: boolean) {
  const { plans = [], milk, tea } = kinds[name]!;
  const milkId = milk && (await shop.addMilk());
  const teaId = tea && (await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '10' }));
  const lines = [...plans, ...(milkId ? [planLine(milkId, daily(...milk!))] : [])];
  const items = teaId ? [[teaId, tea] as const] : [];
  const input = { lines, items, fields: { autoConfirmOrder: true } };
  const purchase = await customer.place(await customer.order(input));
  const { order } = await shop.choose(purchase);
  await customer.call('payments-completeManualPayment', { order, mode: 'custom' });
  const { orderId, totalAmountToPaid: amount } = purchase;
  const answer = (answer: string) => callAsAdmin('payments-reviewManualPayment', { orderId, amount, answer });
  await answer('accepted');
  if (milk) await runUntil('01-02');
  const isDay = name === 'a day of a subscription';
  const delivered = isDay ? (await deliveriesOf(customer))[0]! : purchase;
  if (name === 'a membership alone')
    await expect.poll(async () => (await readOrder(purchase.id)).status).toBe('Delivered');
  else await setStatus(delivered, 'Dispatched', 'Delivered');
  if (!isPaid) await answer('takenBack');
  return { id: delivered.id, purchaseId: purchase.id, productId: (isDay ? milkId : teaId) || undefined };
}

async function buildNote(id: string) {
  const order = { ...(await readOrder(id)), id };
  const payment = await readSettings(shop.store, 'payment/info');
  return buildCreditNote(order, await readInvoicedOrder(order, shop.store), {
    ...{ environment: builtInEnvironment, store: {}, payment },
    ...(await loadInvoiceLanguage(shop.store)),
  });
}

const sequences = ['one item', 'one item, then the rest', 'all at once'] as const;
const cases = Object.keys(kinds).flatMap(kind =>
  sequences
    .filter(sequence => kinds[kind]!.first || sequence === 'all at once')
    .flatMap(sequence =>
      [true, false].flatMap(isPaid =>
        [0, 0.5, 1].map(share => ({
          kind,
          sequence,
          isPaid,
          payment: isPaid ? 'paid' : 'not paid yet',
          share,
        })),
      ),
    ),
);

it.each(cases)(
  '$kind, $payment: $sequence back for $share of the price',
  async ({ kind, sequence, isPaid, share }) => {
    const customer = await shop.addCustomer();
    const { total, first, all, keepsDays } = kinds[kind]!;
    const { id, purchaseId, productId } = await deliver(customer, kind, isPaid);
    const stock = productId ? Number(await shop.stockOf(productId)) : 0;
    const isDay = purchaseId !== id;
    const dueBefore = orderBalance(await readOrder(purchaseId)).due;
    const steps = { 'one item': [first!], 'one item, then the rest': [first!, all], 'all at once': [all] }[
      sequence
    ];
    let refund = 0;
    for (const [returned, price, units] of steps) {
      const order = await readOrder(id);
      if (share === 1) expect(calcReturnPrice(order, returned)).toBe(price);
      refund = price * share;
      const request = { order: { id }, returned, refundAmount: refund };
      for (const sent of [request, request])
        expect(await callAsAdmin('orders-returnOrderByAdmin', sent)).toEqual({ status: true });

      const after = await readOrder(id);
      const isAll = returned === all[0];
      expect(after.status).toBe(isAll && !keepsDays ? 'Returned' : 'Delivered');
      expect(hasReturnableItems(after)).toBe(!isAll);
      expect(await customer.balances()).toEqual([isPaid ? refund : 0, 0]);
      expect(owedByHand(after)).toBe(0);
      expect(orderBalance(after)).toMatchObject({
        price: total - refund,
        due: isPaid || isDay ? 0 : total - refund,
      });
      if (productId) {
        const index = after.products.findIndex(line => line.productId === productId);
        expect(Number(await shop.stockOf(productId))).toBe(stock + (returned[index] ?? 0));
      }
      expect(isCredited(after)).toBe(refund > 0);
      const { lines, summary } = await buildNote(id);
      expect(summary.find(({ isTotal }) => isTotal)?.amount).toBe(refund);
      expect(lines.reduce((sum, { quantity = 0 }) => sum + quantity, 0)).toBe(units);
    }

    // What the customer keeps goes on, once it is paid.
    const { due } = orderBalance(await readOrder(purchaseId));
    if (isDay) expect(due).toBe(isPaid ? 0 : dueBefore - refund);
    const { orderId, products, returned = {} } = await readOrder(purchaseId);
    if (due) await callAsAdmin('payments-updatePaymentComplete', { orderId });
    expect(orderBalance(await readOrder(purchaseId)).due).toBe(0);
    const isKept = (type: string) =>
      products.some(({ orderType }, index) => orderType === type && !returned[index]);
    const { membership } = (await shop.store.read(`users/${customer.uid}`))!;
    expect(membership?.isMember ?? false).toBe(isKept('membership'));
    expect(await subscriptionsOf(customer)).toHaveLength(isKept('subscription') ? 1 : 0);
    const days = await deliveriesOf(customer);
    expect(days.filter(awaitsPurchasePayment)).toEqual([]);
    await runUntil('01-03');
    expect(await deliveriesOf(customer)).toHaveLength(days.length + (isKept('subscription') ? 1 : 0));
    expect(owedByHand(await readOrder(id))).toBe(0);
  },
);

it.each(['razorpay', 'wallet'] as const)(
  'collects only what the customer keeps, in any way (%s), and leaves rotten goods out of stock',
  async mode => {
    const customer = await shop.addCustomer({ balance: 240, cashback: 0 });
    const { id, productId } = await deliver(customer, 'goods', false);
    const returnItems = (count: number, refundAmount: number, restock: boolean) =>
      callAsAdmin('orders-returnOrderByAdmin', {
        order: { id },
        returned: { 0: count },
        refundAmount,
        restock,
      });
    expect(await returnItems(1, 100, false)).toEqual({ status: true });
    expect(await shop.stockOf(productId!)).toBe('8');

    if (mode === 'wallet')
      await customer.settle('payments-completePaymentWithWallet', id, { walletAmount: 140 });
    else await shop.payAttempt(customer, await customer.startOrderPayment(mode, id));
    const order = await readOrder(id);
    expect(order.ledger!.paid).toMatchObject({ [mode === 'wallet' ? mode : 'online']: 140 });
    expect([orderBalance(order).due, owedByHand(order)]).toEqual([0, 0]);

    // What was not paid does not go back.
    expect(await returnItems(2, 240, true)).toEqual({ status: true });
    expect([await shop.stockOf(productId!), ...(await customer.balances())]).toEqual([
      '9',
      mode === 'wallet' ? 240 : 380,
      0,
    ]);
  },
);

it('tells the customer about each return, and dates the credit note by the last one', async () => {
  const customer = await shop.addCustomer();
  const { id } = await deliver(customer, 'goods', true);
  const partNote = `Returned: ORD${(await readOrder(id)).orderId}`;
  for (const [day, count, notes] of [
    [5, 1, [partNote]],
    [7, 2, [partNote, 'Returned']],
  ] as const) {
    await shop.jumpTo(`01-0${day}`);
    const request = { order: { id }, returned: { 0: count }, refundAmount: 100 };
    for (const sent of [request, request]) await callAsAdmin('orders-returnOrderByAdmin', sent);
    const { references } = await buildNote(id);
    expect(references).toContainEqual([expect.any(String), `${day} Jan ${shop.year}`]);
    const chat = await shop.store.list(`chats/${customer.uid}/messages`);
    const texts = chat.flatMap(note =>
      note.type === 'link' ? note.message : note.type === 'order' ? note.status : [],
    );
    expect(texts.filter(text => text.startsWith('Returned')).toSorted()).toEqual(notes.toSorted());
  }
});

it('refunds an online payment that no longer covers the order, because staff have lowered the price of what came back', async () => {
  const customer = await shop.addCustomer();
  const { id } = await deliver(customer, 'goods', false);
  const giveBack = (refundAmount: number) =>
    callAsAdmin('orders-returnOrderByAdmin', { order: { id }, returned: { 0: 1 }, refundAmount });
  expect(await giveBack(100)).toEqual({ status: true });
  const attempt = await customer.startOrderPayment('razorpay', id);
  expect(await giveBack(0)).toEqual({ status: true });
  await shop.sandbox.pay(attempt);
  expect(await customer.check(attempt)).toBe('failed');
  expect((await readOrder(id)).payment.completed).toBe(false);
});

it('credits the price of an item that comes back while the customer pays for it', async () => {
  const customer = await shop.addCustomer();
  const { id } = await deliver(customer, 'goods', false);
  const attempt = await customer.startOrderPayment('razorpay', id);
  const request = { order: { id }, returned: { 0: 1 }, refundAmount: 100 };
  expect(await callAsAdmin('orders-returnOrderByAdmin', request)).toEqual({ status: true });
  await shop.payAttempt(customer, attempt);
  expect([owedByHand(await readOrder(id)), ...(await customer.balances())]).toEqual([0, 100, 0]);
});
