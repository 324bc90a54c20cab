import { getDebugNode } from '@angular/core';
import type { Balances } from '#domain/payment/wallet-shares';
import { openScreen } from '#app/pages/testing/open-screen';
import type { OrderAwaitingPayment } from '#app/services/order/order.topics';
import { PaymentOptions } from '#app/services/payment/payment-options';
import { PaymentFormComponent } from './payment-form.component.ts';
import { PaymentState } from './payment.state.ts';

const order = {
  ...{
    status: 'Confirmed',
    products: [{ name: 'Tea', price: 90, quantity: 1 }],
    payment: { completed: false },
  },
  ...{ totalAmountToPaid: 90, totalMrp: 90, defaultGst: 0, deliveryGstObj: { value: 0, total: 0 } },
  storePickupObj: {},
} as unknown as OrderAwaitingPayment;

it('takes a submitted payment from the shown balance only once, and reads the balance again before another', async () => {
  let update!: (balances: Balances) => void;
  const watchBalances = (_: string, onUpdate: typeof update) => {
    update = onUpdate;
    return { stop: () => undefined };
  };
  const wallet = { minOrderAmnt: 0, maxWalletAmntPerOrder: 0 };
  const load = async () => ({ info: {}, wallet, gateways: {} });
  const { page, settled } = await openScreen(PaymentFormComponent, {
    providers: [PaymentState, { provide: PaymentOptions, useValue: { load, watchBalances } }],
  });
  const state = getDebugNode(page)!.injector.get(PaymentState);
  const shownBalance = async () => {
    await settled();
    return page.querySelector('.balances .amount')!.textContent;
  };
  await state.open(order);
  update({ balance: 200 });
  state.useWallet(true);
  expect(await shownBalance()).toContain('110');

  state.isSubmitted = true;
  update({ balance: 110 });
  expect(await shownBalance()).toContain('110');

  state.isSubmitted = false;
  await state.refreshOptions();
  expect(await shownBalance()).toContain('20');
});

it.each([
  ['an order that costs nothing', 0, 'PAYMENT.nothing_to_pay'],
  ['an order that the wallet pays', 90, 'AUTO_CONFIRM_PAYMENT.wallet_covers_payment'],
])('names the wallet only if it is used: %s', async (_, totalAmountToPaid, message) => {
  const wallet = { minOrderAmnt: 0, maxWalletAmntPerOrder: 0 };
  const watchBalances = (uid: string, onUpdate: (balances: Balances) => void) => {
    onUpdate({ balance: 200 });
    return { stop: () => undefined };
  };
  const load = async () => ({ info: {}, wallet, gateways: {} });
  const { find, page, settled } = await openScreen(PaymentFormComponent, {
    providers: [PaymentState, { provide: PaymentOptions, useValue: { load, watchBalances } }],
  });
  const state = getDebugNode(page)!.injector.get(PaymentState);
  await state.open({ ...order, totalAmountToPaid });
  state.useWallet(true);
  await settled();
  expect(find('.covered').textContent.trim()).toBe(message);
});
