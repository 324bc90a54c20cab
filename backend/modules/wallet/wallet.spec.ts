import { beforeEach, describe, expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';

const { backend } = await startTestServer();
const { store } = backend;
const { admin, guest, shopper, otherShopper, agent, vendor } = callers;
const TRANSACTIONS = 'users/asha/walletTransactions';
const rule = { createdAt: new Date(), orderAmount: 500, cashback: 20, perUser: 1 };

const outcomeOf = (request: Promise<unknown>) =>
  request.then(
    () => 'allowed',
    (error: ApiError) => error.code,
  );

beforeEach(() =>
  store.transaction(async tx => {
    await tx.set('users/asha', {
      name: 'Asha',
      wallet: { balance: 100, cashback: 10, lastTransactions: {} },
    });
    await tx.set('settings/wallet/cashbacks/first', rule);
    for (const { id } of await tx.list(TRANSACTIONS)) await tx.delete(`${TRANSACTIONS}/${id}`);
  }),
);

describe('access rules', () => {
  const callersByName = {
    ...{ guest, shopper, otherShopper, agent, vendor },
    customerManager: managerOf('admin-allusers'),
    chatManager: managerOf('admin-home'),
    orderManager: managerOf('admin-orders'),
    admin, // last, because a write that repeats the stored values is not checked
  };
  type Operation = (as: ReturnType<typeof asCaller>) => Promise<unknown>;
  const addRule =
    (fields: object): Operation =>
    as =>
      as.set('settings/wallet/cashbacks/new', fields);
  const save =
    (fields: object): Operation =>
    as =>
      as.merge('settings/wallet', fields);

  it.each<[string, Operation, string[]]>([
    [
      'read transactions',
      as => as.list(TRANSACTIONS),
      ['shopper', 'customerManager', 'chatManager', 'admin'],
    ],
    ['write a transaction', as => as.set(`${TRANSACTIONS}/a`, { type: 'credit', amount: 5 }), []],
    ['save the settings', save({ active: true, maxUserWalletAmnt: 10_000 }), ['admin']],
    ['exceed the highest limit', save({ maxUserWalletAmnt: 10_000.5 }), []],
    ['save a negative amount', save({ newUserWalletAmnt: -1 }), []],
    ['save an unknown setting', save({ interest: 5 }), []],
    ['list cashback rules', as => as.list('settings/wallet/cashbacks'), ['admin']],
    ['add a rule for half an order', addRule({ ...rule, perUser: 0.5 }), []],
    ['add a rule without a payable cashback', addRule({ ...rule, cashback: 0.001 }), []],
    ['add an incomplete rule', addRule({ createdAt: new Date(), cashback: 5 }), []],
    ['add a rule', addRule(rule), ['admin']],
    ['edit a rule', as => as.update('settings/wallet/cashbacks/first', { cashback: 9 }), []],
    ['delete a rule', as => as.delete('settings/wallet/cashbacks/first'), ['admin']],
  ])('limits who can %s', async (_, operation, expected) => {
    const allowed: string[] = [];
    for (const [name, caller] of Object.entries(callersByName))
      if ((await outcomeOf(operation(asCaller(store, caller)))) === 'allowed') allowed.push(name);
    expect(allowed).toEqual(expected);
  });
});

describe('credits and charges by staff', () => {
  const call = (name: string, argument: object, caller: Caller = admin) =>
    callFunction(name, argument, {
      caller,
      backend,
      clientIp: '',
      connectionSignal: new AbortController().signal,
    });
  const credit = (fields: object, caller?: Caller) =>
    call('wallet-addMoneyToSingleUserWallet', { uid: 'asha', amount: 40, type: 'wallet', ...fields }, caller);
  const charge = (fields: object, caller?: Caller) =>
    call('wallet-chargeUser', { uid: 'asha', amount: 40, message: 'Bottle deposit', ...fields }, caller);
  const readWallet = async () => (await store.read('users/asha'))?.wallet;

  it('changes the named balance once per idempotency key, with a transaction', async () => {
    const manager = managerOf('admin-allusers');
    const cashback = { type: 'cashback', storeName: 'Corner Shop', txnId: 'a' };
    const results = await Promise.all([credit(cashback, manager), credit(cashback), charge({ txnId: 'b' })]);
    results.push(await charge({ txnId: 'b' }));

    expect(results).toEqual(Array(4).fill({ status: true }));
    expect(await readWallet()).toMatchObject({ balance: 60, cashback: 50 });
    expect(await store.list(TRANSACTIONS)).toMatchObject([
      { type: 'credit', amount: 40, message: 'Added by Corner Shop' },
      { type: 'debit', amount: 40, message: 'Bottle deposit' },
    ]);
  });

  it('adds an amount to a balance that was imported as a text, instead of appending it', async () => {
    await store.transaction(tx => tx.update('users/asha', { 'wallet.balance': '100' as never }));
    expect([await credit({ amount: 5 }), (await readWallet())?.balance]).toEqual([{ status: true }, 105]);
  });

  it.each([
    ['a negative credit', () => credit({ amount: -5 })],
    ['a negative charge', () => charge({ amount: -5 })],
    ['a charge above the balance', () => charge({ amount: 101 })],
    ['a credit for an unknown user', () => credit({ uid: 'nobody' })],
  ])('reports %s as failed', async (_, send) => {
    expect(await send()).toEqual({ status: false });
    expect(await readWallet()).toMatchObject({ balance: 100, cashback: 10 });
  });

  it('rejects other roles and malformed arguments', async () => {
    for (const send of [credit, charge]) {
      expect(await outcomeOf(send({}, guest))).toBe('signed-out');
      for (const caller of [shopper, otherShopper, agent, vendor, managerOf('admin-home')])
        expect(await outcomeOf(send({}, caller))).toBe('denied');
      for (const fields of [
        { amount: '5' },
        { amount: 1e300 },
        { uid: 'asha/addresses/1' },
        { txnId: 'a/b' },
      ])
        expect(await outcomeOf(send(fields))).toBe('invalid');
    }
  });
});
