import { expect, it } from 'vitest';
import { builtInEnvironment } from '#domain/config/environment';
import { razorpay } from './razorpay.ts';

it.each([
  ['a fee that the payer has borne', { fee: 2360, fee_bearer: 'customer' }, 100_000],
  ['a fee whose bearer is not named', { fee: 2360 }, 100_000],
  ['a fee and an overpayment', { fee: 1180, fee_bearer: 'customer' }, 101_180],
  ['an overpayment, with a fee that the shop bears', { fee: 2360, fee_bearer: 'platform' }, 102_360],
  ['an overpayment without a fee', { fee: null }, 102_360],
])('counts a payment of more than was asked for without %s', async (_, fields, amount) => {
  const items = [{ id: 'pay_1', status: 'captured', amount: 102_360, currency: 'INR', ...fields }];
  const respond = () => Promise.resolve(Response.json({ items }));
  const keys = { id: 'rzp_test_1', secret: 'secret', isTest: true };
  const gateway = razorpay.connect(keys, respond, builtInEnvironment);
  const attempt = { id: 'attempt1', reference: 'order_1', amount: 100_000, currency: 'INR' };
  expect(await gateway.fetchPayment(attempt)).toMatchObject({ is: 'paid', amount });
});
