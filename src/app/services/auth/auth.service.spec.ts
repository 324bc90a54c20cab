import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { FlakyProxy } from '#testing/flaky-proxy';
import { BackendProcess } from '#testing/backend-process';
import { ApiError } from '#domain/cloud/api-error';
import type { User } from '#domain/user/user';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { Providers } from '#app/platform/sign-in/providers';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from '../shared/shared.service.ts';
import { TestApp } from '../testing/test-app.ts';
import { NewUsers } from '../user/new-users.ts';
import { UserService } from '../user/user.service.ts';

const asha = '+911000000005';
const bo = '+911000000007';
let shop: BackendProcess;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => localStorage.clear());

it('makes a shopper of a guest, whose name and role are known from the first minute', async () => {
  const phone = TestApp.start(shop);
  const store = TestBed.inject(LocalStore);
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
  const phone = TestApp.start(shop);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockImplementation(chooseKabir);
  const phoneNo = '+919876543211';
  const created = await phone.ask('user:userCreatedSuccessfully', 'auth:googleLogin', phoneNo);
  expect(created.slice(1)).toEqual(['Kabir Shah', 'kabir@example.com', phoneNo, 'google']);
  await phone.ask('auth:logoutSuccess', 'auth:logout');
  expect(await phone.ask('user:userAlreadyExists', 'auth:googleLogin', phoneNo)).toEqual([created[0]]);
});

/** What the phone gets from the backend's account chooser. */
async function chooseKabir(provider: Provider): Promise<ProviderResult> {
  const body = new URLSearchParams({ email: 'kabir@example.com', givenName: 'Kabir', familyName: 'Shah' });
  const page = await fetch(shop.address + endpoints.providerStandIn + provider, { method: 'POST', body });
  const answer = new DOMParser().parseFromString(await page.text(), 'text/html').getElementById('answer');
  return JSON.parse(answer!.dataset['answer']!) as ProviderResult;
}

it.each([
  ['auth:checkUserStatus', 'a text that is no number at all'],
  ['auth:login', 'no number'],
  ['auth:sendotp', 'no code'],
  ['auth:appleLogin', '+919876543210'],
] as const)('%s with "%s" ends in a text that the person can read', async (request, argument) => {
  const phone = TestApp.start(shop);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockResolvedValue({ refused: 'cancelled' });
  const end = request === 'auth:sendotp' ? 'auth:incorrectOTP' : 'auth:signInFailed';
  expect(await phone.ask(end, request, argument)).toEqual([expect.stringContaining('AUTH_SERVICE.')]);
});

it('leaves somebody at the open sign-in when it cannot be completed', async () => {
  const navigateRoot = vi.fn();
  const phone = TestApp.start(shop, navigateRoot);
  vi.spyOn(TestBed.inject(NewUsers), 'checkUserAlreadyExistsOrNot').mockRejectedValue(
    new ApiError('unavailable'),
  );
  await phone.ask('auth:gotVerificationId', 'auth:login', asha);
  await phone.ask('auth:signInFailed', 'auth:sendotp', await shop.codeFor(asha));
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(await TestBed.inject(LocalStore).get('uid')).toBeUndefined();
  expect(navigateRoot).not.toHaveBeenCalledWith('tabs');
});

it('leaves nothing of a person on the phone after the sign-out', async () => {
  const navigateRoot = vi.fn();
  const phone = TestApp.start(shop, navigateRoot);
  const store = TestBed.inject(LocalStore);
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
  const network = await FlakyProxy.to(shop.address);
  const behindIt = Object.create(shop, { address: { value: network.address } }) as BackendProcess;
  const phone = TestApp.start(behindIt);
  const store = TestBed.inject(LocalStore);
  vi.spyOn(TestBed.inject(PushMessaging), 'token').mockImplementation(async () => {
    await store.set('pushToken', 'this phone');
    return 'this phone';
  });
  const uid = await phone.signIn(asha);
  const tokens = async (phone: TestApp) => (await phone.documents.read<User>(`users/${uid}`))?.deviceTokens;
  await vi.waitFor(async () => expect(await tokens(phone)).toContain('this phone'));

  network.disconnect();
  await phone.ask('auth:logoutSuccess', 'auth:logout');
  TestBed.resetTestingModule(); // the app is closed
  network.restore();
  const nextStart = TestApp.start(behindIt);
  await vi.waitFor(async () => expect(await TestBed.inject(LocalStore).get('pushToken')).toBeUndefined());
  await nextStart.signIn(asha);
  expect(await tokens(nextStart)).not.toContain('this phone');
  network.close();
});

it('ends the session of somebody who is blocked while the app is open, and says why', async () => {
  const phone = TestApp.start(shop);
  const presentAlert = vi.spyOn(TestBed.inject(SharedService), 'presentAlert').mockResolvedValue();
  const uid = await phone.signIn(bo);
  const administrator = await TestApp.ofAdministrator(shop);

  const ended = phone.next('auth:signedOut');
  await administrator.ask('user:userBlockedSuccessfully', 'user:blockUser', uid);
  await ended;
  await vi.waitFor(() =>
    expect(presentAlert).toHaveBeenCalledExactlyOnceWith('AUTH_SERVICE.admin_has_blocked_you'),
  );
  expect(await TestBed.inject(LocalStore).get('uid')).toBeUndefined();

  await phone.ask('auth:gotVerificationId', 'auth:login', bo);
  const [message] = await phone.ask('auth:incorrectOTP', 'auth:sendotp', await shop.codeFor(bo));
  expect(message).toBe('AUTH_SERVICE.admin_has_blocked_you');
  await administrator.ask('user:userUnblockedSuccessfully', 'user:unblockUser', uid);
  expect(await phone.signIn(bo)).toBe(uid);
});
