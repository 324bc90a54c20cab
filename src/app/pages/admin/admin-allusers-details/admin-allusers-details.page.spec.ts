/*
 * Tests the details page of one user by opening it with a navigation state and then emitting the
 * bus events that a backend would cause. The cases cover data that arrives late, is missing or
 * fails to load, an empty wallet, and a return to the page after another user's transactions were
 * loaded. What a test puts into the state matters: with `udata` the profile counts as loaded from
 * the start, and without it the page waits.
 */
import { getDebugNode } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { newUser } from '#domain/user/new-user';
import { openScreen } from '#app/pages/testing/open-screen';
import AdminAllusersDetailsPage from './admin-allusers-details.page.ts';

const udata = newUser({ name: 'Asha', email: '', phoneNo: '+911000000005', loginMode: 'otp' }, new Date());
/**
 * The message doubles as the id, so credits with different messages count as different
 * transactions.
 */
const credit = (message: string) =>
  ({ id: message, type: 'credit', amount: 10, message, createdAt: new Date() }) as const;

/**
 * Opens the wallet tab with a user already in the state, so no profile event is needed.
 */
const openWallet = () =>
  openScreen(AdminAllusersDetailsPage, {
    stored: { userRole: 'admin' },
    state: { uid: 'asha', udata, activeTabIndex: 2 },
  });

it('does not take a balance that has not arrived for an empty one', async () => {
  const { emit, find } = await openScreen(AdminAllusersDetailsPage, {
    stored: { userRole: 'admin' },
    state: { uid: 'asha', activeTabIndex: 2 },
  });
  // Looks the button up again on each call, so the second check does not depend on an element that
  // may have been replaced.
  const charge = () => find('.wallet-actions ion-button') as HTMLIonButtonElement;
  expect(charge().disabled).toBe(true);
  await emit('wallet:publishUserWalletDetails', { ...udata, id: 'asha' });
  expect(charge().disabled).toBe(false);
});

// Both cases leave out `udata`. An undefined user also ends the wait, because orders can outlive
// the profile they belong to.
it.each([
  ['has arrived', { ...udata, id: 'asha' }],
  ['turns out to be missing', undefined],
])('shows the orders once the profile above them %s', async (_, user) => {
  const { emit, find } = await openScreen(AdminAllusersDetailsPage, { state: { uid: 'asha' } });
  const order = { id: 'o1', userId: 'asha', orderId: 57, products: [], payment: {}, createdAt: new Date() };
  await emit('user:publishAllOrdersOfUser', [order as unknown as WithId<Order>]);
  // The orders are here but stay hidden until the profile is settled.
  expect(find('app-order-card')).toBeNull();
  await emit('wallet:publishUserWalletDetails', user);
  expect(find('app-order-card')).not.toBeNull();
});

it('offers to try again when the customer could not be read, and shows the orders meanwhile', async () => {
  const { emit, find, page, press } = await openScreen(AdminAllusersDetailsPage, {
    state: { uid: 'asha', activeTabIndex: 2 },
  });
  // Skips the addresses, the second tab. The wallet is at index 2, which matches `activeTabIndex`.
  const [orders, , wallet] = page.querySelectorAll('app-tab');
  await emit('user:publishAllOrdersOfUser', []);
  // Names the request that failed, which is how the page tells it from a failure of the orders.
  await emit('requestFailed', 'wallet:getUserWalletDetails');
  expect(orders!.textContent).toContain('no_orders');
  expect(wallet!.textContent).toContain('SHARED.retry');
  // Retrying sets the profile from failed back to loading, hence the spinner.
  await press('app-tab:not([hidden]) ion-button');
  expect(wallet!.querySelector('ion-spinner')).not.toBeNull();
  await emit('wallet:publishUserWalletDetails', { ...udata, id: 'asha' });
  expect(find('app-wallet-balances')).not.toBeNull();
});

it('opens no charge form for an empty wallet', async () => {
  // The user comes straight from `newUser`, and no live record follows to change the balance.
  const screen = await openWallet();
  await screen.press('.wallet-actions ion-button');
  expect(screen.notified).toHaveBeenCalledExactlyOnceWith('not_enough_balance');
});

it("does not show the transactions that another user's page loaded on top of it", async () => {
  const screen = await openWallet();
  const page = getDebugNode(screen.page)!.componentInstance as AdminAllusersDetailsPage;
  await screen.emit('wallet:publishWalletTrans', [credit('Gift for Asha')]);
  expect(screen.page.textContent).toContain('Gift for Asha');

  // Calls the page's hooks directly, since no second page is really opened. Leaving marks the page
  // as covered.
  page.ionViewDidLeave();
  await screen.settled();
  await screen.emit('wallet:publishWalletTrans', [credit('Gift for Bo')]);
  // Forgets the earlier requests, so that only one made after the return can satisfy the last
  // expectation.
  screen.published.mockClear();
  await page.ionViewWillEnter();
  await screen.settled();
  expect(screen.page.textContent).not.toContain('Gift for Bo');
  expect(screen.published).toHaveBeenCalledWith('wallet:getWalletTrans', 'asha');
});
