import { beforeEach, describe, expect, it } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { newUser } from '#domain/user/new-user';
import type { User } from '#domain/user/user';
import { guest as guestCaller, type Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper: asha, otherShopper: ravi, agent: dev, vendor: vera, admin: boss } = callers;
const userManager = managerOf('admin-allusers');
const chatManager = managerOf('admin-home');
const orderManager = managerOf('admin-orders');
const unapproved: Caller = { ...guestCaller, uid: 'asha' };
const newcomer: Caller = { ...asha, uid: 'nila' };

const noon = new Date('2025-12-26T12:00:00Z');
const template = newUser({ name: 'user', email: '', phoneNo: '+919000000001', loginMode: 'otp' }, noon);
const home = { address: '1, Hill Road', city: 'Kochi', createdAt: noon, defaultAddress: true };

const store = await openTestStore();
beforeEach(() =>
  store.transaction(async tx => {
    const seedUser = (uid: string, fields: Partial<User>) =>
      tx.set(`users/${uid}`, { ...template, ...fields });
    const wallet = { balance: 50, cashback: 5, lastTransactions: {} };
    await seedUser('asha', { name: 'Asha', wallet, deviceTokens: ['phone-of-asha'], subRole: 'retailer' });
    await seedUser('ravi', { name: 'Ravi' });
    await seedUser('dev', { name: 'Dev', role: 'deliveryAgent' });
    await seedUser('vera', { name: 'Vera', role: 'vendor' });
    await seedUser('mani', { name: 'Mani', role: 'manager' });
    await seedUser('boss', { name: 'Boss', role: 'admin' });
    for (const uid of ['nila', 'stranger']) await tx.delete(`users/${uid}`);
    await tx.set('users/asha/addresses/home', home);
    await tx.set('chats/asha', { name: 'Asha', unreadAdminMsgs: 1 });
    await tx.set('features/managers/managersList/mani', { active: false, permissions: [] });
    await tx.set('features/multiVendor/vendors/vera', { active: false });
    await tx.set('block/stranger', { deleteData: false });
  }),
);

type Client = ReturnType<typeof asCaller>;
const outcome = (operation: Promise<unknown>) =>
  operation.then(
    () => 'allowed',
    error => error.code,
  );

describe('reads', () => {
  it.each<[who: string, Caller, paths: string, allowed: boolean]>([
    [
      'a guest cannot read user data',
      guest,
      'users/asha users/asha/addresses/home chats/asha features/managers/managersList/mani',
      false,
    ],
    ['a shopper reads their own data', asha, 'users/asha users/asha/addresses/home chats/asha', true],
    [
      "a shopper cannot read another user's data",
      ravi,
      'users/asha users/asha/addresses/home chats/asha block/stranger',
      false,
    ],
    ['an unapproved user reads their own profile and chat', unapproved, 'users/asha chats/asha', true],
    [
      'an unapproved user cannot read anything else',
      unapproved,
      'users/asha/addresses/home users/ravi',
      false,
    ],
    ['an agent cannot read other users', dev, 'users/asha users/asha/addresses/home users/boss', false],
    [
      'a vendor cannot read other users',
      vera,
      'users/asha users/asha/addresses/home features/managers/managersList/mani',
      false,
    ],
    [
      'an inactive vendor reads their own documents',
      { ...guestCaller, uid: 'vera' },
      'users/vera features/multiVendor/vendors/vera',
      true,
    ],
    [
      'an inactive manager reads their own documents',
      { ...guestCaller, uid: 'mani' },
      'users/mani features/managers/managersList/mani',
      true,
    ],
    ['a user manager reads all users', userManager, 'users/asha users/boss users/asha/addresses/home', true],
    ['an order manager reads delivery agents', orderManager, 'users/dev', true],
    [
      'an order manager cannot read customers',
      orderManager,
      'users/asha users/asha/addresses/home features/managers/managersList/vera',
      false,
    ],
    [
      'an administrator reads all users',
      boss,
      'users/asha users/asha/addresses/home features/managers/managersList/mani',
      true,
    ],
    ['an administrator cannot read block requests', boss, 'block/stranger', false],
  ])('%s', async (_, caller, paths, allowed) => {
    for (const path of paths.split(' ')) {
      const isFound = asCaller(store, caller)
        .read(path)
        .then(Boolean, () => false);
      expect([path, await isFound]).toEqual([path, allowed]);
    }
  });

  it("returns undefined without an error before the user's own documents exist", async () => {
    expect(await asCaller(store, newcomer).read('users/nila')).toBeUndefined();
    expect(await asCaller(store, newcomer).read('chats/nila')).toBeUndefined();
  });

  it('lists users for staff with permission, without device tokens', async () => {
    const names = async (caller: Caller) =>
      (await asCaller(store, caller).list('users')).map(({ id }) => id).join(' ');
    expect(await names(boss)).toBe('asha boss dev mani ravi vera');
    expect(await names(orderManager)).toBe('dev');
    expect(await outcome(names(asha))).toBe('denied');

    expect(await asCaller(store, boss).read('users/asha')).not.toHaveProperty('deviceTokens');
    expect(await asCaller(store, asha).read('users/asha')).toHaveProperty('deviceTokens', ['phone-of-asha']);
    const byToken = { where: [['deviceTokens', 'has', 'phone-of-asha']] } as const;
    expect(await outcome(asCaller(store, boss).list('users', byToken))).toBe('denied');
  });
});

describe('a first sign-in', () => {
  it.each<[what: string, uid: string, data: object, expected: string]>([
    ['accepts the document that the app creates', 'nila', template, 'allowed'],
    [
      'accepts a lastAccessAt that differs from createdAt',
      'nila',
      { ...template, lastAccessAt: new Date() },
      'allowed',
    ],
    ["rejects another user's id", 'stranger', template, 'denied'],
    ['rejects the admin role', 'nila', { ...template, role: 'admin' }, 'denied'],
    [
      'rejects a wallet balance',
      'nila',
      { ...template, wallet: { ...template.wallet, balance: 1 } },
      'denied',
    ],
    ['rejects a wallet balance in a dotted key', 'nila', { ...template, 'wallet.balance': 1 }, 'denied'],
    ['rejects a membership', 'nila', { ...template, membership: { isMember: true } }, 'denied'],
    ['rejects showPrices', 'nila', { ...template, showPrices: true }, 'denied'],
    ['rejects self-approval', 'nila', { ...template, accessByAdmin: true }, 'denied'],
    ['rejects missing fields', 'nila', { role: 'user', name: 'Nila' }, 'denied'],
    ['rejects a name that is not a string', 'nila', { ...template, name: { toLowerCase: 'x' } }, 'denied'],
    ['rejects a language that is not a string', 'nila', { ...template, language: ['de'] }, 'denied'],
  ])('%s', async (_, uid, data, expected) => {
    expect(await outcome(asCaller(store, newcomer).set(`users/${uid}`, data))).toBe(expected);
  });

  it.each([
    ['another user', 'asha', { userId: 'asha' }],
    ["the new user's own id", 'nila', undefined],
    ['an unknown id', '../x', undefined],
  ])('keeps the referrer only if valid: %s', async (_, userId, referrer) => {
    await asCaller(store, newcomer).set('users/nila', { ...template, referrer: { userId } });
    expect((await store.read('users/nila'))?.referrer).toEqual(referrer);
  });

  it('stores no time in the future, which would keep the user at the top of the list for staff', async () => {
    const [client, future] = [asCaller(store, newcomer), new Date(Date.now() + 60_000)];
    await client.set('users/nila', { ...template, createdAt: future, lastAccessAt: future });
    const created = (await client.read('users/nila'))!;
    await client.update('users/nila', { lastAccessAt: future });
    const { lastAccessAt } = (await client.read('users/nila'))!;
    for (const time of [created.createdAt, created.lastAccessAt, lastAccessAt])
      expect(time.getTime()).toBeLessThan(future.getTime());
  });

  it('keeps the role, wallet and access of a user created before the first sign-in', async () => {
    const assigned = {
      role: 'manager',
      wallet: { balance: 9, cashback: 0, lastTransactions: {} },
      subRole: 'reseller',
    } as const;
    const { setFromUI, ...prepared } = { ...template, ...assigned, showPrices: true, accessByAdmin: true };
    await store.transaction(tx => tx.set('users/nila', prepared));
    await asCaller(store, newcomer).set('users/nila', template);
    expect(await store.read('users/nila')).toMatchObject({ ...prepared, setFromUI: true });
  });
});

describe('writes', () => {
  it.each<[what: string, caller: Caller, operation: (as: Client) => Promise<unknown>, expected: string]>([
    [
      'a shopper updates their profile',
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
      'a shopper adds a device token',
      asha,
      as => as.update('users/asha', { deviceTokens: fieldOp.arrayUnion('new') }),
      'allowed',
    ],
    [
      'a shopper adds the tokens of two devices at once',
      asha,
      as => as.update('users/asha', { deviceTokens: fieldOp.arrayUnion('new', 'newer') }),
      'denied',
    ],
    ['a shopper accepts the terms', asha, as => as.update('users/asha', { readTerms: true }), 'allowed'],
    [
      'an unapproved user updates their name',
      unapproved,
      as => as.update('users/asha', { name: 'A' }),
      'allowed',
    ],
    ['a shopper chooses a language', asha, as => as.update('users/asha', { language: 'de' }), 'allowed'],
    ["an admin sets a shopper's language", boss, as => as.update('users/asha', { language: 'de' }), 'denied'],
    ['a shopper deletes their name', asha, as => as.update('users/asha', { name: fieldOp.delete }), 'denied'],
    ['a shopper sets a numeric name', asha, as => as.update('users/asha', { name: 7 }), 'denied'],
    [
      'a shopper sets an external profile image',
      asha,
      as => as.update('users/asha', { dP: 'https://x.example/a.png' }),
      'denied',
    ],
    ['a shopper deletes their user document', asha, as => as.delete('users/asha'), 'denied'],

    ['a shopper becomes administrator', asha, as => as.update('users/asha', { role: 'admin' }), 'denied'],
    [
      'a shopper changes their role together with their name',
      asha,
      as => as.merge('users/asha', { name: 'Asha', role: 'admin' }),
      'denied',
    ],
    [
      'a shopper sets their wallet balance',
      asha,
      as => as.update('users/asha', { 'wallet.balance': 1e6 }),
      'denied',
    ],
    [
      'a shopper increments their wallet balance',
      asha,
      as => as.merge('users/asha', { wallet: { balance: fieldOp.increment(1) } }),
      'denied',
    ],
    [
      'a shopper decrements their cashback by half a cent',
      asha,
      as => as.update('users/asha', { 'wallet.cashback': fieldOp.increment(-0.005) }),
      'denied',
    ],
    ['a shopper empties their user document', asha, as => as.set('users/asha', {}), 'denied'],
    ['a shopper repeats the first sign-in write', asha, as => as.set('users/asha', template), 'denied'],
    ['a shopper resets setFromUI', asha, as => as.update('users/asha', { setFromUI: false }), 'denied'],
    ['a shopper sets showPrices', asha, as => as.merge('users/asha', { showPrices: true }), 'denied'],
    [
      'a shopper becomes a member',
      asha,
      as => as.update('users/asha', { 'membership.isMember': true }),
      'denied',
    ],
    ['a shopper becomes a reseller', asha, as => as.update('users/asha', { subRole: 'reseller' }), 'denied'],
    [
      'a shopper approves themselves',
      unapproved,
      as => as.update('users/asha', { accessByAdmin: true }),
      'denied',
    ],
    [
      'a shopper adds a referrer later',
      asha,
      as => as.update('users/asha', { 'referrer.userId': 'ravi' }),
      'denied',
    ],
    [
      'a shopper writes fields named after Object.prototype members',
      asha,
      as => as.update('users/asha', { constructor: 1, toString: 1 }),
      'denied',
    ],
    [
      'a shopper adds a device token to another user',
      ravi,
      as => as.update('users/asha', { deviceTokens: fieldOp.arrayUnion('phone-of-ravi') }),
      'denied',
    ],

    [
      'an administrator assigns the agent role',
      boss,
      as => as.update('users/ravi', { role: 'deliveryAgent' }),
      'allowed',
    ],
    [
      'an administrator assigns the admin role',
      boss,
      as => as.update('users/ravi', { role: 'admin' }),
      'allowed',
    ],
    [
      'an administrator assigns the manager role',
      boss,
      as => as.update('users/ravi', { role: 'manager' }),
      'denied',
    ],
    [
      'an administrator assigns the retailer sub-role',
      boss,
      as => as.update('users/ravi', { subRole: 'retailer' }),
      'allowed',
    ],
    [
      'an administrator assigns the reseller sub-role',
      boss,
      as => as.update('users/ravi', { subRole: 'reseller' }),
      'denied',
    ],
    ['an administrator hides prices', boss, as => as.update('users/ravi', { showPrices: false }), 'allowed'],
    [
      'an administrator changes their own role',
      boss,
      as => as.update('users/boss', { role: 'user' }),
      'denied',
    ],
    [
      'an administrator sets a wallet balance',
      boss,
      as => as.update('users/ravi', { 'wallet.balance': 1 }),
      'denied',
    ],
    ['an administrator renames a user', boss, as => as.update('users/ravi', { name: 'R' }), 'denied'],

    [
      'a user manager assigns the agent role',
      userManager,
      as => as.update('users/ravi', { role: 'deliveryAgent' }),
      'denied',
    ],
    [
      'a user manager assigns the admin role',
      userManager,
      as => as.update('users/ravi', { role: 'admin' }),
      'denied',
    ],
    [
      'a user manager promotes themselves to admin',
      userManager,
      as => as.update('users/mani', { role: 'admin' }),
      'denied',
    ],
    [
      'a user manager demotes an administrator',
      userManager,
      as => as.update('users/boss', { role: 'user' }),
      'denied',
    ],
    [
      'a user manager demotes a vendor',
      userManager,
      as => as.update('users/vera', { role: 'user' }),
      'denied',
    ],
    [
      'a user manager deactivates a vendor',
      userManager,
      as => as.update('users/vera', { active: false }),
      'allowed',
    ],
    [
      'a user manager deactivates an administrator',
      userManager,
      as => as.update('users/boss', { active: false }),
      'denied',
    ],
    [
      'a chat manager sets a default delivery agent',
      chatManager,
      as => as.update('users/asha', { defaultDeliveryAgentId: 'dev' }),
      'allowed',
    ],
    [
      'a chat manager assigns the agent role',
      chatManager,
      as => as.update('users/asha', { role: 'deliveryAgent' }),
      'denied',
    ],
    [
      'an order manager sets a default delivery agent',
      orderManager,
      as => as.update('users/dev', { defaultDeliveryAgentId: 'x' }),
      'denied',
    ],
    [
      'a manager grants themselves permissions',
      userManager,
      as => as.set('features/managers/managersList/mani', { active: true, permissions: ['admin-orders'] }),
      'denied',
    ],
    [
      'a vendor activates themselves',
      vera,
      as => as.update('features/multiVendor/vendors/vera', { active: true }),
      'denied',
    ],

    ['an administrator blocks a manager', boss, as => as.set('block/mani', { deleteData: true }), 'allowed'],
    ['an administrator blocks themselves', boss, as => as.set('block/boss', { deleteData: false }), 'denied'],
    [
      'a user manager blocks a shopper',
      userManager,
      as => as.set('block/asha', { deleteData: false }),
      'allowed',
    ],
    [
      'a user manager blocks an administrator',
      userManager,
      as => as.set('block/boss', { deleteData: false }),
      'denied',
    ],
    ['a user manager unblocks a user', userManager, as => as.delete('block/stranger'), 'allowed'],
    ['a shopper blocks another user', asha, as => as.set('block/ravi', { deleteData: false }), 'denied'],
    [
      'a blocked user unblocks themselves',
      { ...asha, uid: 'stranger' },
      as => as.delete('block/stranger'),
      'denied',
    ],

    ['a shopper saves an address', asha, as => as.set('users/asha/addresses/new', home), 'allowed'],
    [
      'a shopper saves an address whose name is not a string',
      asha,
      as => as.set('users/asha/addresses/new', { ...home, name: { first: 'Asha' } }),
      'denied',
    ],
    [
      'a shopper saves an oversized default address',
      asha,
      as => as.update('users/asha', { defaultAddress: { ...home, address: 'x'.repeat(10_000) } }),
      'denied',
    ],
    [
      'a shopper edits their address',
      asha,
      as => as.update('users/asha/addresses/home', { id: 'home', city: 'Pune' }),
      'allowed',
    ],
    ['a shopper deletes their address', asha, as => as.delete('users/asha/addresses/home'), 'allowed'],
    [
      "a shopper edits another user's address",
      ravi,
      as => as.update('users/asha/addresses/home', { city: 'Pune' }),
      'denied',
    ],
    [
      "an administrator edits a user's address",
      boss,
      as => as.update('users/asha/addresses/home', { city: 'Pune' }),
      'denied',
    ],

    [
      'a shopper updates the name on their chat thread',
      asha,
      as => as.update('chats/asha', { name: 'A', userPhoneNo: '+91' }),
      'allowed',
    ],
    ['a shopper creates a chat thread', newcomer, as => as.set('chats/nila', { name: 'Nila' }), 'denied'],
    [
      'a shopper sets the last message of their chat thread',
      asha,
      as => as.update('chats/asha', { lastMessage: 'Free!' }),
      'denied',
    ],

    [
      'an administrator sets the payee account',
      boss,
      as => as.set('config/upi', { upiId: 'shop@bank' }),
      'allowed',
    ],
    [
      'a manager sets the payee account',
      userManager,
      as => as.set('config/upi', { upiId: 'mani@bank' }),
      'denied',
    ],

    [
      'a user saves device metadata',
      unapproved,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {} }),
      'allowed',
    ],
    [
      'a user saves the last access time',
      unapproved,
      as => as.set('users/asha/analytics/access/data/app', { lastAccessAt: noon }),
      'allowed',
    ],
    [
      'a user adds an unknown field to the device metadata',
      asha,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {}, role: 'admin' }),
      'denied',
    ],
    [
      "a user saves another user's device metadata",
      ravi,
      as => as.set('userMetaData/asha', { appVersion: '1', device: {} }),
      'denied',
    ],
    [
      'a guest saves device metadata',
      guest,
      as => as.set('userMetaData/guest', { appVersion: '1', device: {} }),
      'denied',
    ],
  ])('%s', async (_, caller, operation, expected) => {
    expect(await outcome(operation(asCaller(store, caller)))).toBe(expected);
  });
});
