import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { addresses, type Provider, type ProviderAnswer } from '#domain/cloud/protocol';
import { Network } from '#testing/network';
import { Shop } from '#testing/shop';
import { Refused } from '#domain/cloud/refused';
import type { User } from '#domain/user/user';
import { PushMessaging } from '../../platform/device/push-messaging.ts';
import { Providers } from '../../platform/sign-in/providers.ts';
import { Store } from '../../platform/store/store.ts';
import { SharedService } from '../shared/shared.service.ts';
import { Phone } from '../testing/phone.ts';
import { NewUsers } from '../user/new-users.ts';
import { UserService } from '../user/user.service.ts';

const asha = '+911000000005';
const bo = '+911000000007';
let shop: Shop;

beforeAll(async () => void (shop = await Shop.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => localStorage.clear());

it('makes a shopper of a guest, whose name and role are known from the first minute', async () => {
  const phone = Phone.start(shop);
  const store = TestBed.inject(Store);
  const phoneNo = '+919876543210';
  await phone.ask('auth:newUser', 'auth:checkUserStatus', phoneNo);
  await phone.ask('auth:gotVerificationId', 'auth:login', phoneNo);
  const code = await shop.codeFor(phoneNo);
  const wrong = code === '111111' ? '222222' : '111111';
  const [message] = await phone.ask('auth:incorrectOTP', 'auth:sendotp', wrong);
  expect(message).toBe('AUTH_SERVICE.otp_did_not_match');

  const [uid, ...person] = await phone.ask('user:userCreatedSuccessfully', 'auth:sendotp', code);
  expect(person).toEqual(['user', '', phoneNo, 'otp']);
  expect([await store.get('uid'), await store.get('userRole')]).toEqual([uid, 'user']);

  const answers = ['Nila', '', uid, '9876543210', '', '', ''] as const;
  await phone.ask('user:updateNameOfNewUserSuccess', 'user:updateNameOfNewUser', ...answers);
  const named = { name: 'Nila', lowercaseName: 'nila', phoneNo, role: 'user' };
  expect(await phone.documents.read<User>(`users/${uid}`)).toMatchObject(named);
  await vi.waitFor(async () => expect(await store.get('userName')).toBe('Nila'));
  expect(TestBed.inject(UserService).getUserName()).toBe('Nila');
});

it('makes a shopper of somebody whom a provider vouches for, and knows them the next time', async () => {
  const phone = Phone.start(shop);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockImplementation(chooseKabir);
  const phoneNo = '+919876543211';
  const created = await phone.ask('user:userCreatedSuccessfully', 'auth:googleLogin', phoneNo);
  expect(created.slice(1)).toEqual(['Kabir Shah', 'kabir@example.com', phoneNo, 'google']);
  await phone.ask('auth:logoutSuccess', 'auth:logout');
  expect(await phone.ask('user:userAlreadyExists', 'auth:googleLogin', phoneNo)).toEqual([created[0]]);
});

/** What the phone gets from the backend's account chooser. */
async function chooseKabir(provider: Provider): Promise<ProviderAnswer> {
  const body = new URLSearchParams({ email: 'kabir@example.com', givenName: 'Kabir', familyName: 'Shah' });
  const page = await fetch(shop.address + addresses.providerStandIn + provider, { method: 'POST', body });
  const answer = new DOMParser().parseFromString(await page.text(), 'text/html').getElementById('answer');
  return JSON.parse(answer!.dataset['answer']!) as ProviderAnswer;
}

it.each([
  ['auth:checkUserStatus', 'a text that is no number at all'],
  ['auth:login', 'no number'],
  ['auth:sendotp', 'no code'],
  ['auth:appleLogin', '+919876543210'],
] as const)('%s with "%s" ends in a text that the person can read', async (request, argument) => {
  const phone = Phone.start(shop);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockResolvedValue({ refused: 'cancelled' });
  const end = request === 'auth:sendotp' ? 'auth:incorrectOTP' : 'auth:signInFailed';
  expect(await phone.ask(end, request, argument)).toEqual([expect.stringContaining('AUTH_SERVICE.')]);
});

it('leaves somebody at the open sign-in when it cannot be completed', async () => {
  const navigateRoot = vi.fn();
  const phone = Phone.start(shop, navigateRoot);
  vi.spyOn(TestBed.inject(NewUsers), 'checkUserAlreadyExistsOrNot').mockRejectedValue(
    new Refused('unavailable'),
  );
  await phone.ask('auth:gotVerificationId', 'auth:login', asha);
  await phone.ask('auth:signInFailed', 'auth:sendotp', await shop.codeFor(asha));
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(await TestBed.inject(Store).get('uid')).toBeUndefined();
  expect(navigateRoot).not.toHaveBeenCalledWith('tabs');
});

it('leaves nothing of a person on the phone after the sign-out', async () => {
  const navigateRoot = vi.fn();
  const phone = Phone.start(shop, navigateRoot);
  const store = TestBed.inject(Store);
  await store.set('appLang', 'hi');
  await store.set('checkPincode', true);
  await phone.signIn(asha);
  const [ashasAddresses] = await phone.ask('user:publishAllSavedAddresses', 'user:getAllSavedAddresses');
  expect(ashasAddresses).not.toEqual([]);

  await phone.ask('auth:logoutSuccess', 'auth:logout');
  const { keys } = await Preferences.keys();
  expect(keys).toContain('checkPincode');
  expect(['storeInfo', 'searchKey', 'checkPincode', 'deliverySettings']).toEqual(
    expect.arrayContaining(keys),
  );
  const users = TestBed.inject(UserService);
  expect([users.getUserId(), users.getUserName(), users.getPhoneNo(), users.getUserEmail()].join('')).toBe(
    '',
  );
  // The language went with the rest, but nobody is asked for it in the middle of a run.
  expect(navigateRoot.mock.calls).toEqual([['tabs']]);

  // Whoever comes next sees only their own.
  const told = vi.fn();
  const heard = phone.next('user:publishAllSavedAddresses').then(told, told);
  await phone.signIn(bo);
  expect(told).not.toHaveBeenCalled();
  await phone.ask('user:publishAllSavedAddresses', 'user:getAllSavedAddresses');
  await heard;
  expect(told).toHaveBeenCalledExactlyOnceWith([[]]);
});

it('gets the messages of whoever is signed in, and of nobody who has left without a network', async () => {
  const network = await Network.to(shop.address);
  const behindIt = Object.create(shop, { address: { value: network.address } }) as Shop;
  const phone = Phone.start(behindIt);
  const store = TestBed.inject(Store);
  vi.spyOn(TestBed.inject(PushMessaging), 'token').mockImplementation(async () => {
    await store.set('pushToken', 'this phone');
    return 'this phone';
  });
  const uid = await phone.signIn(asha);
  const tokens = async (phone: Phone) => (await phone.documents.read<User>(`users/${uid}`))?.deviceTokens;
  await vi.waitFor(async () => expect(await tokens(phone)).toContain('this phone'));

  network.cut();
  await phone.ask('auth:logoutSuccess', 'auth:logout');
  TestBed.resetTestingModule(); // the app is closed
  network.mend();
  const nextStart = Phone.start(behindIt);
  await vi.waitFor(async () => expect(await TestBed.inject(Store).get('pushToken')).toBeUndefined());
  await nextStart.signIn(asha);
  expect(await tokens(nextStart)).not.toContain('this phone');
  network.close();
});

it('ends the session of somebody who is blocked while the app is open, and says why', async () => {
  const phone = Phone.start(shop);
  const presentAlert = vi.spyOn(TestBed.inject(SharedService), 'presentAlert').mockResolvedValue();
  const uid = await phone.signIn(bo);
  const administrator = await Phone.ofAdministrator(shop);

  const ended = phone.next('auth:signedOut');
  await administrator.ask('user:userBlockedSuccessfully', 'user:blockUser', uid);
  await ended;
  await vi.waitFor(() =>
    expect(presentAlert).toHaveBeenCalledExactlyOnceWith('AUTH_SERVICE.admin_has_blocked_you'),
  );
  expect(await TestBed.inject(Store).get('uid')).toBeUndefined();

  await phone.ask('auth:gotVerificationId', 'auth:login', bo);
  const [message] = await phone.ask('auth:incorrectOTP', 'auth:sendotp', await shop.codeFor(bo));
  expect(message).toBe('AUTH_SERVICE.admin_has_blocked_you');
  await administrator.ask('user:userUnblockedSuccessfully', 'user:unblockUser', uid);
  expect(await phone.signIn(bo)).toBe(uid);
});
