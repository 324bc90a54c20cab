import { BackendProcess } from '#testing/backend-process';
import type { CashbackRule } from '#domain/wallet/cashback-rule';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { loseNextResponse, TestApp } from '../testing/test-app.ts';

showLabelParameters();

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

async function startAsAdmin(): Promise<TestApp> {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  return app;
}

const credit = (app: TestApp, amount: number, uid: string) =>
  app.request(
    'wallet:addMoneyToSingleUserWalletSuccess',
    'wallet:addMoneyToSingleUserWallet',
    amount,
    uid,
    'wallet',
  );

it('pages through the transactions, newest first, and reports the end', async () => {
  const app = await startAsAdmin();
  const uid = 'demo-shopper-2';
  for (let amount = 1; amount <= 21; amount++) await credit(app, amount, uid);
  const loadMore = async () =>
    (await app.request('wallet:publishWalletTrans', 'wallet:getMoreWalletTrans', uid))[0].map(
      row => row.amount,
    );
  const allAmounts = Array.from({ length: 21 }, (_, index) => 21 - index);

  const [firstPage] = await app.request('wallet:publishWalletTrans', 'wallet:getWalletTrans', uid);
  expect(firstPage).toHaveLength(20);
  // Two concurrent requests must append the page once.
  expect(await Promise.all([loadMore(), loadMore()])).toEqual([allAmounts, allAmounts]);
  const end = app.next('wallet:noMoreWalletTrans');
  expect(await loadMore()).toEqual(allAmounts);
  await end;
});

it('counts a double tap on a credit once, and reports a charge that the server refuses', async () => {
  const app = await startAsAdmin();
  const uid = 'demo-shopper-3';
  const charge = (amount: string) =>
    app.request('wallet:chargeUserSuccess', 'wallet:chargeUser', { amount, msg: 'Deposit' }, uid);

  const [[message]] = await Promise.all([credit(app, 100, uid), credit(app, 100, uid)]);
  expect(message).toBe('WALLET_SERVICE.added_to_user_wallet_successfully $100.00');
  expect(await charge('101')).toEqual(['WALLET_SERVICE.problem_in_deducting_money', false]);
  expect(await charge('30.9')).toEqual(['WALLET_SERVICE.deducted_user_wallet_success $30.90', true]);
  await credit(app, 100, uid);
  const [user] = await app.request('wallet:publishUserWalletDetails', 'wallet:getUserWalletDetails', uid);
  expect(user?.wallet.balance).toBe(169.1);
});

it('adds a cashback rule once if the first response was lost', async () => {
  const app = await startAsAdmin();
  const rule = { orderAmnt: '900', cashback: '45.9', perUser: '2' };
  loseNextResponse(app, 'settings/wallet/cashbacks');
  await app.request('requestFailed', 'wallet:addNewCashback', rule);
  await app.request('wallet:addNewCashbackSuccess', 'wallet:addNewCashback', rule);
  const rules = Object.values(await backend.list<CashbackRule>('settings/wallet/cashbacks'));
  expect(rules.filter(({ orderAmount }) => orderAmount === 900)).toMatchObject([
    { cashback: 45.9, perUser: 2 },
  ]);
});
