import { beforeEach, describe, expect, it } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { newUser } from '#domain/user/new-user';
import type { User } from '#domain/user/user';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { triggers } from '#backend/registry/triggers';

const store = await openTestStore(triggers);

const template = newUser({ name: 'user', email: '', phoneNo: '+919000000001', loginMode: 'otp' }, new Date());
const as = (uid: string) => asCaller(store, { ...callers.shopper, uid });
const signsInFirst = (uid: string, data: object = template) => as(uid).set(`users/${uid}`, data);
const walletOf = async (uid: string) => {
  const { balance, cashback } = (await store.read<User>(`users/${uid}`))!.wallet;
  const entries = await store.list<{ message: string }>(`users/${uid}/walletTransactions`);
  return { balance, cashback, messages: entries.map(({ message }) => message) };
};

/** Each test has people of its own. */
let nila: string;
beforeEach(async () => {
  nila = crypto.randomUUID();
  await store.transaction(async tx => {
    await tx.set('settings/store', { welcomeMsg: 'Write to us whenever you like' });
    await tx.set('settings/wallet', { newUserWalletAmnt: 20 });
    await tx.set('settings/referral', { active: true, friendCashback: 10.5 });
    await tx.set('languages/en', { code: 'en', isDefault: true });
  });
});

it('greets somebody new in a conversation of their own', async () => {
  const people = async () => (await store.read<{ count: number }>('analytics/users'))?.count ?? 0;
  const before = await people();
  await signsInFirst(nila);
  expect(await people()).toBe(before + 1);
  expect(await as(nila).read(`chats/${nila}`)).toMatchObject({
    name: 'user',
    userPhoneNo: '+919000000001',
    lastMessage: 'Write to us whenever you like',
    totalMsgs: 1,
    unreadAdminMsgs: 1,
    unreadMsgs: 0,
    adminActive: false,
    userActive: false,
  });
  expect(await store.list(`chats/${nila}/messages`)).toMatchObject([{ type: 'txt', author: 'admin' }]);
  await as(nila).update(`chats/${nila}`, { name: 'Nila' });
});

it('has nothing to say without a message from the shop', async () => {
  await store.transaction(tx => tx.delete('settings/store'));
  await signsInFirst(nila);
  expect(await store.read(`chats/${nila}`)).toMatchObject({
    lastMessage: '',
    totalMsgs: 0,
    unreadAdminMsgs: 0,
  });
  expect(await store.list(`chats/${nila}/messages`)).toEqual([]);
});

it.each<[what: string, fields: object, settings: Record<string, object>, expected: object]>([
  ['a shopper finds the gift of the shop', {}, {}, { balance: 20, cashback: 0, messages: ['Welcome gift'] }],
  [
    'a friend of a shopper finds more',
    { referrer: { userId: 'asha' } },
    {},
    { balance: 20, cashback: 10.5, messages: ['Cashback for friends who sign up', 'Welcome gift'] },
  ],
  [
    'but not of somebody unknown',
    { referrer: { userId: 'nobody' } },
    {},
    { balance: 20, cashback: 0, messages: ['Welcome gift'] },
  ],
  [
    'nor when the shop gives nothing',
    { referrer: { userId: 'asha' } },
    {
      'settings/wallet': { active: false, newUserWalletAmnt: 20 },
      'settings/referral': { friendCashback: 5 },
    },
    { balance: 0, cashback: 0, messages: [] },
  ],
  [
    'the entry is in the language of the shop',
    {},
    { 'languages/en': { code: 'de', isDefault: true } },
    { balance: 20, cashback: 0, messages: ['Willkommensgeschenk'] },
  ],
])('%s', async (_, fields, settings, expected) => {
  await store.transaction(async tx => {
    await tx.set('users/asha', template);
    for (const [path, data] of Object.entries(settings)) await tx.set(path, data);
  });
  await signsInFirst(nila, { ...template, ...fields });
  expect(await walletOf(nila)).toEqual(expected);
});

it('gives once, whatever is repeated', async () => {
  const { setFromUI, ...prepared } = template;
  await store.transaction(tx => tx.set(`users/${nila}`, prepared));
  expect(await walletOf(nila)).toMatchObject({ balance: 0 });
  await signsInFirst(nila);
  await store.transaction(tx => tx.update(`users/${nila}`, { setFromUI: false }));
  await signsInFirst(nila);
  expect(await walletOf(nila)).toMatchObject({ balance: 20 });
  expect(await store.list(`chats/${nila}/messages`)).toHaveLength(1);
});

it('gives nothing to staff', async () => {
  await store.transaction(tx => tx.set(`users/${nila}`, { ...template, role: 'vendor' }));
  expect(await walletOf(nila)).toMatchObject({ balance: 0 });
});

it('lets a phone speak only to whoever signed in there last', async () => {
  const ravi = crypto.randomUUID();
  for (const uid of [nila, ravi]) await signsInFirst(uid);
  await as(nila).update(`users/${nila}`, { deviceTokens: ['tablet', 'phone'] });
  await as(ravi).update(`users/${ravi}`, { deviceTokens: fieldOp.arrayUnion('phone') });
  expect(await as(nila).read(`users/${nila}`)).toMatchObject({ deviceTokens: ['tablet'] });
  expect(await as(ravi).read(`users/${ravi}`)).toMatchObject({ deviceTokens: ['phone'] });
});

describe('a block', () => {
  const boss = asCaller(store, callers.admin);
  const signIn = () => store.transaction(tx => tx.add('sessions', { uid: nila, usedAt: tx.now }));
  const sessions = () => store.list('sessions', { where: [['uid', '==', nila]] });

  it('shuts the account and ends its sessions, until it is taken back', async () => {
    await signsInFirst(nila);
    await signIn();
    await boss.set(`block/${nila}`, { deleteData: false });
    expect(await store.read(`users/${nila}`)).toMatchObject({ active: false });
    expect(await sessions()).toEqual([]);
    await boss.delete(`block/${nila}`);
    expect(await store.read(`users/${nila}`)).toMatchObject({ active: true });
  });

  it('counts from the record alone too', async () => {
    await signsInFirst(nila);
    await signIn();
    await boss.update(`users/${nila}`, { active: false });
    expect(await sessions()).toEqual([]);
  });

  it('reaches somebody who has no record yet', async () => {
    await signIn();
    await boss.set(`block/${nila}`, { deleteData: false });
    expect(await sessions()).toEqual([]);
    expect(await store.read(`users/${nila}`)).toBeUndefined();
  });
});
