import { it } from 'vitest';
import type { Order, OrderStatus } from '#domain/order/order';
import {
  orderBalance,
  owedByHand,
  priceRefunds,
  refundableAmount,
  revocablePayment,
  paymentSplit,
} from '#domain/order/order-balance';
import { paymentProofPath } from '../payments.uploads.ts';
import { startPaymentShop } from '../testing/payment-shop.ts';

const shop = await startPaymentShop();
const admin = await shop.addCustomer();
await shop.merge(`users/${admin.uid}`, { role: 'admin' });
await shop.merge('payment/info', {
  upiManual: { active: true, upiId: 'shop@upi', qrCode: '' },
  extraCharge: { type: 'flat', chargeName: 'COD', charge: 10, maxCharge: 0 },
});
await shop.set('settings/wallet/cashbacks/rule', { orderAmount: 50, cashback: 5, perUser: 9 });
const proof = { mode: 'upiManual', screenshot: '/files/proof.jpg' };
const show = (o: Order) =>
  JSON.stringify({
    st: o.status,
    pay: o.payment,
    total: o.totalAmountToPaid,
    ...orderBalance(o),
    owed: owedByHand(o),
    refundable: refundableAmount(o),
    rev: revocablePayment(o)?.amount,
    split: paymentSplit(o),
    ref: priceRefunds(o),
    claim: o.claim?.amount,
    ledger: {
      paid: o.ledger?.paid,
      twice: o.ledger?.paidTwice,
      returned: o.ledger?.returned,
      refunded: o.ledger?.refunded,
    },
  });
async function start(w = 0) {
  const customer = await shop.addCustomer({ balance: 100, cashback: 0 });
  const id = await customer.placeOrder(await shop.addProduct());
  await shop.set(paymentProofPath(id), { url: proof.screenshot });
  const order = () => shop.readOrder(id);
  const { orderId } = await order();
  const log = async (t: string) => console.log(t, show(await order()), await customer.balances());
  return {
    customer,
    id,
    order,
    orderId,
    log,
    claim: async (walletAmount = w) =>
      customer.call('payments-completeManualPayment', {
        order: (await shop.choose(await order(), { walletAmount })).order,
        ...proof,
      }),
    move: async (...s: OrderStatus[]) => {
      for (const status of s)
        console.log(status, JSON.stringify(await admin.call('orders-changeStatus', { orderId, status })));
    },
    review: async (answer: string) => {
      const o = await order();
      const amount = answer === 'takenBack' ? o.ledger?.recorded?.amount : o.claim?.amount;
      return admin.call('payments-reviewManualPayment', { orderId, amount, answer }).catch(e => String(e));
    },
    report: () => admin.call('payments-updatePaymentComplete', { orderId }).catch(e => String(e)),
  };
}
it('gateway in flight while the claim pays', async () => {
  const s = await start();
  const attempt = await s.customer.startOrderPayment('razorpay', s.id);
  console.log('claim', await s.claim());
  await shop.sandbox.pay(attempt);
  console.log('check', await s.customer.check(attempt));
  await s.log('after gateway');
  console.log((await shop.readAttempt(attempt)).status);
  console.log('review', await s.review('refused'));
  await s.log('refused');
});
it('gateway in flight while staff record', async () => {
  const s = await start();
  await s.move('Confirmed');
  const attempt = await s.customer.startOrderPayment('razorpay', s.id);
  console.log('report', await s.report());
  await shop.sandbox.pay(attempt);
  console.log('check', await s.customer.check(attempt));
  await s.log('after gateway');
  console.log((await shop.readAttempt(attempt)).status);
  console.log('review', await s.review('takenBack'));
  await s.log('taken back');
});
it('cash with surcharge, claim, take back', async () => {
  const s = await start();
  await s.customer.settle('payments-paymentWithCash', s.id, {
    surcharge: { type: 'flat', chargeName: 'COD', charge: 10, maxCharge: 0 },
  });
  await s.log('cash');
  await s.move('Dispatched');
  console.log(await s.claim(30));
  await s.log('claimed');
  await s.review('accepted');
  await s.log('accepted');
  await s.review('takenBack');
  await s.log('takenBack');
  await s.move('Delivered');
  await s.log('delivered');
  console.log(await s.review('takenBack'));
  await s.log('takenBack2');
});
it('recorded, item unavailable, delivered, taken back', async () => {
  const s = await start();
  await s.move('Confirmed');
  console.log('report', await s.report());
  await s.log('recorded');
  await s.move('Dispatched', 'Delivered');
  await s.log('delivered');
  await s.review('takenBack');
  await s.log('takenBack');
  console.log('report', await s.report());
  await s.log('again');
  await admin.call('orders-returnOrderByAdmin', { order: { id: s.id }, refundAmount: 50, toWallet: true });
  await s.log('returned 50');
  console.log(await s.review('takenBack'));
  await s.log('takenBack');
});
it('half online, half cash; recorded; taken back; claims', async () => {
  await shop.merge('payment/info', { codPercentage: 50 });
  const s = await start();
  const attempt = await s.customer.startOrderPayment('razorpay', s.id, { isPartial: true });
  await shop.sandbox.pay(attempt);
  await s.customer.check(attempt);
  await s.log('half');
  console.log(await s.claim(0));
  await s.log('claimed');
  await s.move('Dispatched', 'Delivered');
  await s.log('delivered');
  await s.review('accepted');
  await s.log('accepted');
  await s.review('takenBack');
  await s.log('takenBack');
  console.log(await s.report());
  await s.log('recorded');
  await s.review('takenBack');
  await s.log('takenBack');
  await shop.merge('payment/info', { codPercentage: 100 });
});
