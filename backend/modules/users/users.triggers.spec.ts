import { beforeEach, describe, expect, it } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import type { AnyPath } from '#domain/cloud/document-types';
import { newUser } from '#domain/user/new-user';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { triggers } from '#backend/registry/triggers';

const store = await openTestStore(triggers);

const template = newUser({ name: 'user', email: '', phoneNo: '+919000000001', loginMode: 'otp' }, new Date());
const as = (uid: string) => asCaller(store, { ...callers.shopper, uid });
const signUp = (uid: string, data: object = template) => as(uid).set(`users/${uid}`, data);
const readWallet = async (uid: string) => {
  const { balance, cashback } = (await store.read(`users/${uid}`))!.wallet;
  const entries = await store.list(`users/${uid}/walletTransactions`);
  return { balance, cashback, messages: entries.map(({ message }) => message) };
};

const english = { code: 'en', isAdded: true, sortedAt: new Date(0) };

/** Each test uses a new user id. */
let nila: string;
beforeEach(async () => {
  nila = crypto.randomUUID();
  await store.transaction(async tx => {
    await tx.set('settings/store', { welcomeMsg: 'Write to us whenever you like' });
    await tx.set('settings/wallet', { newUserWalletAmnt: 20 });
    await tx.set('settings/referral', { active: true, friendCashback: 10.5 });
    await tx.set('languages/en', { ...english, isDefault: true });
    await tx.delete('languages/de');
  });
});

it('counts a new user and creates a chat thread with the welcome message', async () => {
  const countUsers = async () => (await store.read('analytics/users'))?.count ?? 0;
  const before = await countUsers();
  await signUp(nila);
  expect(await countUsers()).toBe(before + 1);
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

it('creates an empty thread when no welcome message is set', async () => {
  await store.transaction(tx => tx.delete('settings/store'));
  await signUp(nila);
  expect(await store.read(`chats/${nila}`)).toMatchObject({
    lastMessage: '',
    totalMsgs: 0,
    unreadAdminMsgs: 0,
  });
  expect(await store.list(`chats/${nila}/messages`)).toEqual([]);
});

it.each<[what: string, fields: object, settings: Record<string, object>, expected: object]>([
  [
    'credits the welcome bonus to a new shopper',
    {},
    {},
    { balance: 20, cashback: 0, messages: ['Welcome gift'] },
  ],
  [
    'adds referral cashback for a referred shopper',
    { referrer: { userId: 'asha' } },
    {},
    { balance: 20, cashback: 10.5, messages: ['Referral bonus', 'Welcome gift'] },
  ],
  [
    'adds no cashback for an unknown referrer',
    { referrer: { userId: 'nobody' } },
    {},
    { balance: 20, cashback: 0, messages: ['Welcome gift'] },
  ],
  [
    'credits nothing when wallet and referrals are turned off',
    { referrer: { userId: 'asha' } },
    {
      'settings/wallet': { active: false, newUserWalletAmnt: 20 },
      'settings/referral': { friendCashback: 5 },
    },
    { balance: 0, cashback: 0, messages: [] },
  ],
  [
    'writes the wallet transaction in the default language, not in an earlier one that is no longer offered',
    {},
    {
      'languages/en': { ...english, isAdded: false, isDefault: true },
      'languages/de': { ...english, code: 'de', isDefault: true },
    },
    { balance: 20, cashback: 0, messages: ['Willkommensgeschenk'] },
  ],
  [
    "writes the wallet transaction in the language of the user's app",
    { language: 'de' },
    { 'languages/de': { ...english, code: 'de' } },
    { balance: 20, cashback: 0, messages: ['Willkommensgeschenk'] },
  ],
  [
    "writes in the default language if the shop does not offer the app's",
    { language: 'fr' },
    { 'languages/de': { ...english, code: 'de' } },
    { balance: 20, cashback: 0, messages: ['Welcome gift'] },
  ],
])('%s', async (_, fields, settings, expected) => {
  await store.transaction(async tx => {
    await tx.set('users/asha', template);
    for (const [path, data] of Object.entries(settings)) await tx.set(path as AnyPath, data);
  });
  await signUp(nila, { ...template, ...fields });
  expect(await readWallet(nila)).toEqual(expected);
});

it('credits the bonus and sends the welcome message only once', async () => {
  const { setFromUI, ...prepared } = template;
  await store.transaction(tx => tx.set(`users/${nila}`, prepared));
  expect(await readWallet(nila)).toMatchObject({ balance: 0 });
  await signUp(nila);
  await store.transaction(tx => tx.update(`users/${nila}`, { setFromUI: false }));
  await signUp(nila);
  expect(await readWallet(nila)).toMatchObject({ balance: 20 });
  expect(await store.list(`chats/${nila}/messages`)).toHaveLength(1);
});

it('credits no bonus to staff', async () => {
  await store.transaction(tx => tx.set(`users/${nila}`, { ...template, role: 'vendor' }));
  expect(await readWallet(nila)).toMatchObject({ balance: 0 });
});

it('moves a device token to the user who signed in last', async () => {
  const ravi = crypto.randomUUID();
  for (const uid of [nila, ravi]) await signUp(uid);
  for (const token of ['tablet', 'phone'])
    await as(nila).update(`users/${nila}`, { deviceTokens: fieldOp.arrayUnion(token) });
  await as(ravi).update(`users/${ravi}`, { deviceTokens: fieldOp.arrayUnion('phone') });
  expect(await as(nila).read(`users/${nila}`)).toMatchObject({ deviceTokens: ['tablet'] });
  expect(await as(ravi).read(`users/${ravi}`)).toMatchObject({ deviceTokens: ['phone'] });
});

describe('blocking a user', () => {
  const admin = asCaller(store, callers.admin);
  const signIn = () => store.transaction(tx => tx.add('sessions', { uid: nila, usedAt: tx.now }));
  const sessions = () => store.list('sessions', { where: [['uid', '==', nila]] });

  it('deactivates the account and revokes its sessions until the block is deleted', async () => {
    await signUp(nila);
    await signIn();
    await admin.set(`block/${nila}`, { deleteData: false });
    expect(await store.read(`users/${nila}`)).toMatchObject({ active: false });
    expect(await sessions()).toEqual([]);
    await admin.delete(`block/${nila}`);
    expect(await store.read(`users/${nila}`)).toMatchObject({ active: true });
  });

  it('also revokes sessions when only `active` is set to false', async () => {
    await signUp(nila);
    await signIn();
    await admin.update(`users/${nila}`, { active: false });
    expect(await sessions()).toEqual([]);
  });

  it('revokes the sessions of a user who has no document yet', async () => {
    await signIn();
    await admin.set(`block/${nila}`, { deleteData: false });
    expect(await sessions()).toEqual([]);
    expect(await store.read(`users/${nila}`)).toBeUndefined();
  });
});
