/*
 * Opens the wallet page with fixed balances, feeds it the user and the settings as bus messages,
 * and checks which top-up requests leave it. The balance is 9900 and the limit works out at
 * 10,000, so 100 is the largest amount that passes.
 */
import { TestBed } from '@angular/core/testing';
import type { WithId } from '#domain/cloud/values';
import { withDefaults } from '#domain/settings/read-settings';
import type { User } from '#domain/user/user';
import { LabelService } from '#app/platform/labels/label.service';
import { PaymentOptions } from '#app/services/payment/payment-options';
import { openScreen } from '../../testing/open-screen.ts';
import UserWalletPage from './user-wallet.page.ts';

/**
 * Paytm is first in the page's list of modes, so it is the item right after the heading whenever
 * it is offered.
 */
const PAYTM = 'h2.modes + ion-item';

const razorpay = { active: true, id: 'rzp_1' };
const paytm = { active: true };

async function openWallet(settings: object, gateways: object = { paytm, razorpay }) {
  const providers = [
    { provide: PaymentOptions, useValue: { loadGateways: () => Promise.resolve(gateways) } },
  ];
  const screen = await openScreen(UserWalletPage, { stored: { uid: 'asha' }, providers });
  // The id must equal the stored uid, or the page would ignore the user as belonging to someone
  // else.
  const user = { id: 'asha', wallet: { balance: 9900, cashback: 5000 } } as WithId<User>;
  await screen.emit('wallet:publishUserWalletDetails', user);
  await screen.emit('wallet:publishWalletSettings', withDefaults('settings/wallet', settings));
  // Drops the messages published while the page was opening, so the tests see only those caused by
  // their own steps.
  screen.published.mockClear();
  return screen;
}

// Empty text becomes the number 0, so both rows fail the same test for an amount above zero.
it.each([
  ['', { active: true }, 'enter_valid_amount'],
  ['-5', { active: true }, 'enter_valid_amount'],
])('rejects the amount "%s"', async (amount, settings, message) => {
  const screen = await openWallet(settings);
  await screen.type('ion-input', amount);
  await screen.press(PAYTM);
  expect(screen.find('app-field-error').textContent).toBe(message);
  expect(screen.published).not.toHaveBeenCalled();
});

it('names the limit that an amount would exceed', async () => {
  // A stored limit of 0 still yields the limit of 10,000 that the message below names. 9900 and
  // 100.5 make 10,000.5, just above it.
  const screen = await openWallet({ maxUserWalletAmnt: 0 });
  const getLabel = vi.spyOn(TestBed.inject(LabelService), 'get');
  await screen.type('ion-input', '100.5');
  await screen.press(PAYTM);
  const label = 'USER_WALLET.max_limit_for_adding_money_in_wallet';
  expect(getLabel).toHaveBeenCalledWith(label, { amount: '$10,000.00' });
  expect(screen.find('app-field-error').textContent).toBe(label);
  expect(screen.published).not.toHaveBeenCalled();
});

it('starts one top-up of up to the limit', async () => {
  const screen = await openWallet({});
  await screen.type('ion-input', '100');
  await screen.press(PAYTM);
  // The second press comes while the first payment is unanswered, and must not start another.
  await screen.press(PAYTM);
  expect(screen.published.mock.calls).toEqual([['wallet:addMoneyWithPaytm', 'asha', 100, 9900]]);
});

it('offers no top-up once the shop has switched its wallet off', async () => {
  const screen = await openWallet({ active: true });
  // The request itself succeeds but reports no payment, which makes the page ask for the settings
  // again.
  screen.answer('wallet:addMoneyWithPaytm', () => false);
  await screen.type('ion-input', '100');
  await screen.press(PAYTM);
  expect(screen.published).toHaveBeenCalledWith('wallet:getWalletSettings');
  await screen.emit('wallet:publishWalletSettings', withDefaults('settings/wallet', { active: false }));
  expect(screen.find(PAYTM)).toBeNull();
  expect(screen.find('app-wallet-balances')).not.toBeNull();
});

it('hides Paytm if the shop does not offer it', async () => {
  const screen = await openWallet({}, { razorpay });
  // Card, wallets, UPI and net banking remain, as all four depend on the Razorpay gateway.
  expect(screen.page.querySelectorAll('h2.modes ~ ion-item')).toHaveLength(4);
});
