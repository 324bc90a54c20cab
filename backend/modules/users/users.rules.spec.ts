import { beforeEach, describe, expect, it } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { newUser } from '#domain/user/new-user';
import type { User } from '#domain/user/user';
import { guest as nobody, type Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper: asha, neighbour: ravi, agent: dev, vendor: vera, admin: boss } = callers;
const people = managerOf('admin-allusers');
const inbox = managerOf('admin-home');
const orders = managerOf('admin-orders');
const waiting: Caller = { ...nobody, uid: 'asha', approved: false };
const newcomer: Caller = { ...asha, uid: 'nila' };

const noon = new Date('2026-12-26T12:00:00Z');
const template = newUser({ name: 'user', email: '', phoneNo: '+919000000001', loginMode: 'otp' }, noon);
const home = { address: '1, Hill Road', city: 'Kochi', createdAt: noon, defaultAddress: true };

const store = await openTestStore();
beforeEach(() =>
  store.transaction(async tx => {
    const person = (uid: string, fields: Partial<User>) => tx.set(`users/${uid}`, { ...template, ...fields });
    const wallet = { balance: 50, cashback: 5, lastTransactions: {} };
    await person('asha', { name: 'Asha', wallet, deviceTokens: ['phone-of-asha'], subRole: 'retailer' });
    await person('ravi', { name: 'Ravi' });
    await person('dev', { name: 'Dev', role: 'deliveryAgent' });
    await person('vera', { name: 'Vera', role: 'vendor' });
    await person('mani', { name: 'Mani', role: 'manager' });
    await person('boss', { name: 'Boss', role: 'admin' });
    for (const uid of ['nila', 'stranger']) await tx.delete(`users/${uid}`);
    await tx.set('users/asha/addresses/home', home);
    await tx.set('chats/asha', { name: 'Asha', unreadAdminMsgs: 1 });
    await tx.set('features/managers/managersList/mani', { active: false, permissions: [] });
    await tx.set('features/multiVendor/vendors/vera', { active: false });
    await tx.set('block/stranger', { deleteData: false });
  }),
);

type As = ReturnType<typeof asCaller>;
const outcome = (work: Promise<unknown>) =>
  work.then(
    () => 'allowed',
    refused => refused.code,
  );

describe('reads', () => {
  it.each<[who: string, Caller, paths: string, allowed: boolean]>([
    [
      'a guest',
      guest,
      'users/asha users/asha/addresses/home chats/asha features/managers/managersList/mani',
      false,
    ],
    ['a shopper her own', asha, 'users/asha users/asha/addresses/home chats/asha', true],
    [
      "a shopper her neighbour's",
      ravi,
      'users/asha users/asha/addresses/home chats/asha block/stranger',
      false,
    ],
    ['somebody who waits for approval, the own record', waiting, 'users/asha chats/asha', true],
    [
      'somebody who waits for approval, more than that',
      waiting,
      'users/asha/addresses/home users/ravi',
      false,
    ],
    ['an agent', dev, 'users/asha users/asha/addresses/home users/boss', false],
    ['a vendor', vera, 'users/asha users/asha/addresses/home features/managers/managersList/mani', false],
    [
      'a vendor who is not active',
      { ...nobody, uid: 'vera' },
      'users/vera features/multiVendor/vendors/vera',
      true,
    ],
    [
      'a manager who is not',
      { ...nobody, uid: 'mani' },
      'users/mani features/managers/managersList/mani',
      true,
    ],
    ['a manager of people', people, 'users/asha users/boss users/asha/addresses/home', true],
    ['a manager of orders, the agents', orders, 'users/dev', true],
    [
      'a manager of orders, the customers',
      orders,
      'users/asha users/asha/addresses/home features/managers/managersList/vera',
      false,
    ],
    [
      'an administrator',
      boss,
      'users/asha users/asha/addresses/home features/managers/managersList/mani',
      true,
    ],
    ['an administrator, what is only an order to the backend', boss, 'block/stranger', false],
  ])('%s', async (_, who, paths, allowed) => {
    for (const path of paths.split(' '))
      expect([path, await outcome(asCaller(store, who).read(path))]).toEqual([
        path,
        allowed ? 'allowed' : 'denied',
      ]);
  });

  it('finds nothing, and no error, where the own record is yet to come', async () => {
    expect(await asCaller(store, newcomer).read('users/nila')).toBeUndefined();
    expect(await asCaller(store, newcomer).read('chats/nila')).toBeUndefined();
  });

  it('lists people for those whose pages show them, without the keys to their phones', async () => {
    const names = async (who: Caller) =>
      (await asCaller(store, who).list<User>('users')).map(({ id }) => id).join(' ');
    expect(await names(boss)).toBe('asha boss dev mani ravi vera');
    expect(await names(orders)).toBe('dev');
    expect(await outcome(names(asha))).toBe('denied');

    expect(await asCaller(store, boss).read('users/asha')).not.toHaveProperty('deviceTokens');
    expect(await asCaller(store, asha).read('users/asha')).toHaveProperty('deviceTokens', ['phone-of-asha']);
    const byToken = { where: [['deviceTokens', 'has', 'phone-of-asha']] } as const;
    expect(await outcome(asCaller(store, boss).list('users', byToken))).toBe('denied');
  });
});

describe('a first sign-in', () => {
  it.each<[what: string, uid: string, data: object, expected: string]>([
    ['makes the record as the app does', 'nila', template, 'allowed'],
    ['may have taken longer than a moment', 'nila', { ...template, lastAccessAt: new Date() }, 'allowed'],
    ['makes nobody else', 'stranger', template, 'denied'],
    ['makes no administrator', 'nila', { ...template, role: 'admin' }, 'denied'],
    ['brings no money', 'nila', { ...template, wallet: { ...template.wallet, balance: 1 } }, 'denied'],
    ['brings no money in a way of its own', 'nila', { ...template, 'wallet.balance': 1 }, 'denied'],
    ['brings no membership', 'nila', { ...template, membership: { isMember: true } }, 'denied'],
    ['lets nobody see prices', 'nila', { ...template, showPrices: true }, 'denied'],
    ['approves nobody', 'nila', { ...template, accessByAdmin: true }, 'denied'],
    ['leaves nothing out', 'nila', { role: 'user', name: 'Nila' }, 'denied'],
    ['needs a name that is text', 'nila', { ...template, name: { toLowerCase: 'x' } }, 'denied'],
  ])('%s', async (_, uid, data, expected) => {
    expect(await outcome(asCaller(store, newcomer).set(`users/${uid}`, data))).toBe(expected);
  });

  it.each([
    ['a friend', 'asha', { userId: 'asha' }],
    ['herself', 'nila', undefined],
    ['nobody whom the shop knows', '../x', undefined],
  ])('names as referrer %s', async (_, userId, referrer) => {
    await asCaller(store, newcomer).set('users/nila', { ...template, referrer: { userId } });
    expect((await store.read<User>('users/nila'))?.referrer).toEqual(referrer);
  });

  it('takes nothing from somebody whom the shop knew before', async () => {
    const given = {
      role: 'manager',
      wallet: { balance: 9, cashback: 0, lastTransactions: {} },
      subRole: 'reseller',
    };
    const { setFromUI, ...prepared } = { ...template, ...given, showPrices: true, accessByAdmin: true };
    await store.transaction(tx => tx.set('users/nila', prepared));
    await asCaller(store, newcomer).set('users/nila', template);
    expect(await store.read('users/nila')).toEqual({ ...prepared, setFromUI: true, id: 'nila' });
  });
});

describe('writes', () => {
  it.each<[what: string, who: Caller, work: (as: As) => Promise<unknown>, expected: string]>([
    [
      'a shopper tells her name',
      asha,
      as =>
        as.update('users/asha', {
          name: 'Asha R',
          lowercaseName: 'asha r',
          email: 'a@b.in',
          birthday: '2000-01-01',
        }),
      'allowed',
    ],
    [
      'a shopper adds a phone',
      asha,
      as => as.update('users/asha', { deviceTokens: fieldOp.arrayUnion('new') }),
      'allowed',
    ],
    ['a shopper accepts the terms', asha, as => as.update('users/asha', { readTerms: true }), 'allowed'],
    [
      'somebody who waits for approval tells her name',
      waiting,
      as => as.update('users/asha', { name: 'A' }),
      'allowed',
    ],
    [
      'an agent says where he is',
      dev,
      as => as.update('users/dev', { latitude: 10.1, longitude: 76.2 }),
      'allowed',
    ],
    ['a shopper says where she is', asha, as => as.update('users/asha', { latitude: 10.1 }), 'denied'],
    [
      'a shopper takes her name away',
      asha,
      as => as.update('users/asha', { name: fieldOp.delete }),
      'denied',
    ],
    ['a shopper is called by a number', asha, as => as.update('users/asha', { name: 7 }), 'denied'],
    [
      'a shopper shows what lies elsewhere',
      asha,
      as => as.update('users/asha', { dP: 'https://x.example/a.png' }),
      'denied',
    ],
    ['a shopper leaves', asha, as => as.delete('users/asha'), 'denied'],

    ['a shopper becomes administrator', asha, as => as.update('users/asha', { role: 'admin' }), 'denied'],
    [
      'the same, with her name',
      asha,
      as => as.merge('users/asha', { name: 'Asha', role: 'admin' }),
      'denied',
    ],
    ['a shopper fills her wallet', asha, as => as.update('users/asha', { 'wallet.balance': 1e6 }), 'denied'],
    [
      'by an increment',
      asha,
      as => as.merge('users/asha', { wallet: { balance: fieldOp.increment(1) } }),
      'denied',
    ],
    [
      'by half a cent less',
      asha,
      as => as.update('users/asha', { 'wallet.cashback': fieldOp.increment(-0.005) }),
      'denied',
    ],
    ['a shopper empties her record', asha, as => as.set('users/asha', {}), 'denied'],
    ['a shopper begins anew', asha, as => as.set('users/asha', template), 'denied'],
    [
      'a shopper forgets that she has begun',
      asha,
      as => as.update('users/asha', { setFromUI: false }),
      'denied',
    ],
    ['a shopper sees prices', asha, as => as.merge('users/asha', { showPrices: true }), 'denied'],
    [
      'a shopper becomes a member',
      asha,
      as => as.update('users/asha', { 'membership.isMember': true }),
      'denied',
    ],
    ['a shopper becomes a reseller', asha, as => as.update('users/asha', { subRole: 'reseller' }), 'denied'],
    ['a shopper lets herself in', waiting, as => as.update('users/asha', { accessByAdmin: true }), 'denied'],
    [
      'a shopper invents a referrer',
      asha,
      as => as.update('users/asha', { 'referrer.userId': 'ravi' }),
      'denied',
    ],
    [
      'a field that every object has',
      asha,
      as => as.update('users/asha', { constructor: 1, toString: 1 }),
      'denied',
    ],
    [
      "a shopper hears a neighbour's messages",
      ravi,
      as => as.update('users/asha', { deviceTokens: fieldOp.arrayUnion('phone-of-ravi') }),
      'denied',
    ],

    [
      'an administrator makes an agent',
      boss,
      as => as.update('users/ravi', { role: 'deliveryAgent' }),
      'allowed',
    ],
    [
      'an administrator makes an administrator',
      boss,
      as => as.update('users/ravi', { role: 'admin' }),
      'allowed',
    ],
    ['an administrator makes a manager', boss, as => as.update('users/ravi', { role: 'manager' }), 'denied'],
    [
      'an administrator makes a retailer',
      boss,
      as => as.update('users/ravi', { subRole: 'retailer' }),
      'allowed',
    ],
    [
      'an administrator makes a reseller',
      boss,
      as => as.update('users/ravi', { subRole: 'reseller' }),
      'denied',
    ],
    ['an administrator hides prices', boss, as => as.update('users/ravi', { showPrices: false }), 'allowed'],
    ['an administrator steps back', boss, as => as.update('users/boss', { role: 'user' }), 'denied'],
    ['an administrator gives money', boss, as => as.update('users/ravi', { 'wallet.balance': 1 }), 'denied'],
    ['an administrator renames somebody', boss, as => as.update('users/ravi', { name: 'R' }), 'denied'],

    [
      'a manager of people makes an agent',
      people,
      as => as.update('users/ravi', { role: 'deliveryAgent' }),
      'allowed',
    ],
    [
      'a manager of people makes an administrator',
      people,
      as => as.update('users/ravi', { role: 'admin' }),
      'denied',
    ],
    [
      'a manager of people makes himself one',
      people,
      as => as.update('users/mani', { role: 'admin' }),
      'denied',
    ],
    [
      'a manager of people deposes an administrator',
      people,
      as => as.update('users/boss', { role: 'user' }),
      'denied',
    ],
    [
      'a manager of people deposes a vendor',
      people,
      as => as.update('users/vera', { role: 'user' }),
      'denied',
    ],
    [
      'a manager of people shuts a vendor out',
      people,
      as => as.update('users/vera', { active: false }),
      'allowed',
    ],
    [
      'a manager of people shuts an administrator out',
      people,
      as => as.update('users/boss', { active: false }),
      'denied',
    ],
    [
      'a manager of messages names an agent',
      inbox,
      as => as.update('users/asha', { defaultDeliveryAgentId: 'dev' }),
      'allowed',
    ],
    [
      'a manager of messages makes an agent',
      inbox,
      as => as.update('users/asha', { role: 'deliveryAgent' }),
      'denied',
    ],
    [
      'a manager of orders names an agent',
      orders,
      as => as.update('users/dev', { defaultDeliveryAgentId: 'x' }),
      'denied',
    ],
    [
      'a manager gives himself pages',
      people,
      as => as.set('features/managers/managersList/mani', { active: true, permissions: ['admin-orders'] }),
      'denied',
    ],
    [
      'a vendor starts work',
      vera,
      as => as.update('features/multiVendor/vendors/vera', { active: true }),
      'denied',
    ],

    ['an administrator blocks a manager', boss, as => as.set('block/mani', { deleteData: true }), 'allowed'],
    ['an administrator blocks herself', boss, as => as.set('block/boss', { deleteData: false }), 'denied'],
    [
      'a manager of people blocks a shopper',
      people,
      as => as.set('block/asha', { deleteData: false }),
      'allowed',
    ],
    [
      'a manager of people blocks an administrator',
      people,
      as => as.set('block/boss', { deleteData: false }),
      'denied',
    ],
    ['a manager of people lets somebody in again', people, as => as.delete('block/stranger'), 'allowed'],
    ['a shopper blocks her neighbour', asha, as => as.set('block/ravi', { deleteData: false }), 'denied'],
    [
      'somebody lets himself in again',
      { ...asha, uid: 'stranger' },
      as => as.delete('block/stranger'),
      'denied',
    ],

    ['a shopper keeps an address', asha, as => as.set('users/asha/addresses/new', home), 'allowed'],
    [
      'an address that no screen could show',
      asha,
      as => as.set('users/asha/addresses/new', { ...home, name: { first: 'Asha' } }),
      'denied',
    ],
    [
      'a record that fills the list of people',
      asha,
      as => as.update('users/asha', { defaultAddress: { ...home, address: 'x'.repeat(10_000) } }),
      'denied',
    ],
    [
      'a shopper changes it',
      asha,
      as => as.update('users/asha/addresses/home', { id: 'home', city: 'Pune' }),
      'allowed',
    ],
    ['a shopper drops it', asha, as => as.delete('users/asha/addresses/home'), 'allowed'],
    [
      "a shopper moves her neighbour's",
      ravi,
      as => as.update('users/asha/addresses/home', { city: 'Pune' }),
      'denied',
    ],
    [
      'an administrator moves it',
      boss,
      as => as.update('users/asha/addresses/home', { city: 'Pune' }),
      'denied',
    ],

    [
      'a shopper tells the shop her name',
      asha,
      as => as.update('chats/asha', { name: 'A', userPhoneNo: '+91' }),
      'allowed',
    ],
    ['a shopper begins a conversation', newcomer, as => as.set('chats/nila', { name: 'Nila' }), 'denied'],
    [
      'a shopper speaks for the shop',
      asha,
      as => as.update('chats/asha', { lastMessage: 'Free!' }),
      'denied',
    ],

    [
      'an administrator names an account',
      boss,
      as => as.set('config/upi', { upiId: 'shop@bank' }),
      'allowed',
    ],
    ['a manager names his own', people, as => as.set('config/upi', { upiId: 'mani@bank' }), 'denied'],

    [
      'a phone says what it is',
      waiting,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {} }),
      'allowed',
    ],
    [
      'and when',
      waiting,
      as => as.set('users/asha/analytics/access/data/app', { lastAccessAt: noon }),
      'allowed',
    ],
    [
      'and more',
      asha,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {}, role: 'admin' }),
      'denied',
    ],
    [
      'it speaks for another',
      ravi,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {} }),
      'denied',
    ],
    [
      'a guest leaves notes',
      guest,
      as => as.set('userMetaData/guest', { appVersion: '1', device: {} }),
      'denied',
    ],
  ])('%s', async (_, who, work, expected) => {
    expect(await outcome(work(asCaller(store, who)))).toBe(expected);
  });
});
