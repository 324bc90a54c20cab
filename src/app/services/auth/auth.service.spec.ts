import { TestBed } from '@angular/core/testing';
import { builtInEnvironment } from '#domain/config/environment';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { FlakyProxy } from '#testing/flaky-proxy';
import { BackendProcess } from '#testing/backend-process';
import { ApiError } from '#domain/cloud/api-error';
import { Bus } from '#app/bus/bus';
import { Connection } from '#app/platform/cloud/connection';
import { Identity } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { Providers } from '#app/platform/sign-in/providers';
import { LocalStore } from '#app/platform/storage/local-store';
import { Preferences } from '#app/platform/storage/preferences';
import { StoreInfo } from '../admin-settings/store-info.ts';
import { Dialogs } from '../dialogs/dialogs.ts';
import { SharedLinks } from '../shared/shared-links.ts';
import { ShopConnections } from '../shared/shop-connections.ts';
import { TestApp } from '../testing/test-app.ts';
import { NewUsers } from '../user/new-users.ts';
import { UserService } from '../user/user.service.ts';
import { VendorService } from '../vendor/vendor.service.ts';
import { SignInGate } from './sign-in-gate.ts';

const asha = '+911000000005';
const bo = '+911000000007';
let backend: BackendProcess;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('registers a guest as a customer and caches the name and role immediately', async () => {
  const app = TestApp.start(backend);
  const store = TestBed.inject(LocalStore);
  const phoneNo = '+919876543210';
  await app.request('auth:newUser', 'auth:checkUserStatus', phoneNo);
  await app.request('auth:gotVerificationId', 'auth:login', phoneNo);
  const code = await backend.lastOtp(phoneNo);
  const wrongCode = code === '111111' ? '222222' : '111111';
  const [message] = await app.request('auth:incorrectOTP', 'auth:sendotp', wrongCode);
  expect(message).toBe('AUTH_SERVICE.otp_did_not_match');

  const [uid, ...details] = await app.request('user:userCreatedSuccessfully', 'auth:sendotp', code);
  expect(details).toEqual(['user', '', phoneNo, 'otp']);
  expect([await store.get('uid'), await store.get('userRole')]).toEqual([uid, 'user']);

  const profile = ['Nila', '', uid, '9876543210', '', '', ''] as const;
  await app.request('user:updateNameOfNewUserSuccess', 'user:updateNameOfNewUser', ...profile);
  const expectedUser = { name: 'Nila', lowercaseName: 'nila', phoneNo, role: 'user' };
  expect(await app.documents.read(`users/${uid}`)).toMatchObject(expectedUser);
  await vi.waitFor(async () => expect(await store.get('userName')).toBe('Nila'));
  expect(TestBed.inject(UserService).getUserName()).toBe('Nila');
});

it('stores with a new user the invitation that opened the app before a restart, but none that an earlier user opened', async () => {
  TestApp.start(backend);
  const openInvitation = () =>
    TestBed.inject(SharedLinks).setReferralObj(`${backend.url}/invite/demo-shopper-2/`);
  await openInvitation();
  TestBed.resetTestingModule(); // the app is closed
  const app = TestApp.start(backend);
  const signUp = async (phoneNo: string) => {
    await app.request('auth:gotVerificationId', 'auth:login', phoneNo);
    const code = await backend.lastOtp(phoneNo);
    const [uid] = await app.request('user:userCreatedSuccessfully', 'auth:sendotp', code);
    return app.documents.read(`users/${uid}`);
  };
  expect(await signUp('+919876543214')).toMatchObject({ referrer: { userId: 'demo-shopper-2' } });
  await openInvitation();
  await app.request('auth:logoutSuccess', 'auth:logout');
  expect(await signUp('+919876543215')).not.toHaveProperty('referrer');
});

it('keeps the role of staff who were registered before their first sign-in', async () => {
  const phoneNo = '+919876543212';
  await backend.put('users/new-agent', { phoneNo, role: 'deliveryAgent' });
  const app = TestApp.start(backend);
  await app.request('auth:gotVerificationId', 'auth:login', phoneNo);
  await app.request('user:userCreatedSuccessfully', 'auth:sendotp', await backend.lastOtp(phoneNo));
  expect(await app.documents.read('users/new-agent')).toMatchObject({ role: 'deliveryAgent' });
  expect(await TestBed.inject(LocalStore).get('userRole')).toBe('deliveryAgent');
});

it('tells a new customer that the shop must approve them first, where it demands that', async ({
  onTestFinished,
}) => {
  const appAccessOnApproval = true;
  await backend.change('settings/environment', { appAccessOnApproval });
  onTestFinished(() => backend.change('settings/environment', { appAccessOnApproval: false }));
  const app = TestApp.start(backend);
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, appAccessOnApproval };
  const exitAppAlert = vi.spyOn(TestBed.inject(Dialogs), 'exitAppAlert').mockResolvedValue();
  const phoneNo = '+919876543213';
  await app.request('auth:gotVerificationId', 'auth:login', phoneNo);
  await app.request('user:userCreatedSuccessfully', 'auth:sendotp', await backend.lastOtp(phoneNo));
  await TestBed.inject(SignInGate).checkForAppAccesss();
  expect(exitAppAlert).toHaveBeenCalledTimes(1);

  await app.request('auth:logoutSuccess', 'auth:logout');
  const uid = await app.signIn(phoneNo); // like a start of the app on any page
  await vi.waitFor(() => expect(exitAppAlert).toHaveBeenCalledTimes(2));

  // Staff approve the customer and change their mind, while the app is open.
  const approved = app.next('auth:roleOnAuthState');
  await backend.change(`users/${uid}`, { accessByAdmin: true });
  await approved;
  await backend.change(`users/${uid}`, { accessByAdmin: false });
  await vi.waitFor(() => expect(exitAppAlert).toHaveBeenCalledTimes(3));
});

it('registers a user through a sign-in provider and recognizes them at the next sign-in', async () => {
  const app = TestApp.start(backend);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockImplementation(chooseKabir);
  const phoneNo = '+919876543211';
  const created = await app.request('user:userCreatedSuccessfully', 'auth:googleLogin', phoneNo);
  expect(created.slice(1)).toEqual(['Kabir Shah', 'kabir@example.com', phoneNo, 'google']);
  await app.request('auth:logoutSuccess', 'auth:logout');
  expect(await app.request('user:userAlreadyExists', 'auth:googleLogin', phoneNo)).toEqual([created[0]]);
});

/** Submits the backend's fake account chooser and returns its result. */
async function chooseKabir(provider: Provider): Promise<ProviderResult> {
  const body = new URLSearchParams({ email: 'kabir@example.com', givenName: 'Kabir', familyName: 'Shah' });
  const page = await fetch(backend.url + endpoints.fakeProvider + provider, { method: 'POST', body });
  const resultElement = new DOMParser()
    .parseFromString(await page.text(), 'text/html')
    .getElementById('result');
  return JSON.parse(resultElement!.dataset['result']!) as ProviderResult;
}

it.each([
  ['auth:checkUserStatus', 'a string too long for a phone number'],
  ['auth:login', 'no number'],
  ['auth:sendotp', 'no code'],
  ['auth:appleLogin', '+919876543210'],
] as const)('%s with "%s" fails with a user-facing message', async (request, argument) => {
  const app = TestApp.start(backend);
  vi.spyOn(TestBed.inject(Providers), 'signIn').mockResolvedValue({ error: 'cancelled' });
  const failureTopic = request === 'auth:sendotp' ? 'auth:incorrectOTP' : 'auth:signInFailed';
  expect(await app.request(failureTopic, request, argument)).toEqual([
    expect.stringContaining('AUTH_SERVICE.'),
  ]);
});

it('stays on the sign-in modal when the sign-in cannot be completed', async () => {
  const navigateRoot = vi.fn();
  const app = TestApp.start(backend, navigateRoot);
  vi.spyOn(TestBed.inject(NewUsers), 'checkUserAlreadyExistsOrNot').mockRejectedValue(
    new ApiError('unavailable'),
  );
  const store = TestBed.inject(LocalStore);
  await store.set('referrer', { userId: 'demo-shopper-2' });
  await app.request('auth:gotVerificationId', 'auth:login', asha);
  await app.request('auth:signInFailed', 'auth:sendotp', await backend.lastOtp(asha));
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(await store.get('uid')).toBeUndefined();
  expect(await store.get('referrer')).toBeDefined();
  expect(navigateRoot).not.toHaveBeenCalledWith('tabs');
});

it("learns the role of a user who signs in while the server refuses to read the user's record", async () => {
  const app = TestApp.start(backend);
  const read = app.documents.read.bind(app.documents);
  let refusals = 0;
  vi.spyOn(app.documents, 'read').mockImplementation(async (path: string, timeoutMs?: number) => {
    if (path.startsWith('users/') && timeoutMs === Infinity && refusals++ < 2)
      throw new ApiError('unavailable');
    return read(path as never, timeoutMs);
  });
  await app.signIn(asha);
  expect(await TestBed.inject(LocalStore).get('userRole')).toBe('user');
});

it('signs out a new user at the next start if the app was closed before their record was stored', async () => {
  const navigateRoot = vi.fn();
  const app = TestApp.start(backend, navigateRoot);
  const identity = TestBed.inject(Identity);
  const signedOut = app.next('auth:signedOut');
  const phoneNo = '+919800000078';
  await identity.signInWithCode(await identity.sendCode(phoneNo), await backend.lastOtp(phoneNo));
  await signedOut;
  expect(await identity.uid()).toBe('');
  expect(navigateRoot).toHaveBeenCalledWith('tabs');
});

it('keeps a new user signed in who opens a second tab before the first one has stored their record', async () => {
  const app = TestApp.start(backend);
  const identity = TestBed.inject(Identity);
  const phoneNo = '+919800000079';
  const request = async (_: string, task: () => Promise<unknown>) => {
    await backend.put(`users/${await identity.uid()}`, { name: 'user', phoneNo, role: 'user' }); // by the first tab
    return task();
  };
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'));
  const signedIn = app.next('auth:roleOnAuthState');
  const { uid } = await identity.signInWithCode(
    await identity.sendCode(phoneNo),
    await backend.lastOtp(phoneNo),
  );
  await signedIn;
  expect(await identity.uid()).toBe(uid);
});

it('connects with the proof that somebody has signed in on the device, also after a sign-out', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000006');
  await app.request('auth:logoutSuccess', 'auth:logout');
  const connect = vi.spyOn(globalThis, 'WebSocket');
  onTestFinished(() => connect.mockRestore());
  dispatchEvent(new Event('online')); // a new network needs a new connection
  await app.signIn('+911000000006');
  const claims = atob(String(connect.mock.lastCall![1]).split('.')[0]!);
  expect(JSON.parse(claims)).toMatchObject({ for: 'device', claims: [expect.any(String)] });
});

it('clears all user data from the device on sign-out', async () => {
  const navigateRoot = vi.fn();
  const app = TestApp.start(backend, navigateRoot);
  const store = TestBed.inject(LocalStore);
  await store.set('appLang', 'hi');
  await store.set('checkPincode', true);
  await app.signIn(asha);
  const [ashasAddresses] = await app.request('user:publishAllSavedAddresses', 'user:getAllSavedAddresses');
  expect(ashasAddresses).not.toEqual([]);

  await app.request('auth:logoutSuccess', 'auth:logout');
  const { keys } = await Preferences.keys();
  expect(keys).toContain('checkPincode');
  expect(['storeInfo', 'searchKey', 'checkPincode', 'deliverySettings', 'pushToken']).toEqual(
    expect.arrayContaining(keys),
  );
  const users = TestBed.inject(UserService);
  expect([users.getUserId(), users.getUserName(), users.getPhoneNo(), users.getUserEmail()].join('')).toBe(
    '',
  );
  // The language was cleared too, but the user is not asked for it again until the app restarts.
  expect(navigateRoot.mock.calls).toEqual([['tabs']]);

  // The next user sees only their own addresses.
  const listener = vi.fn();
  const published = app.next('user:publishAllSavedAddresses').then(listener, listener);
  await app.signIn(bo);
  await vi.waitFor(async () => expect(await store.get('appLang')).toBe('hi'));
  expect(listener).not.toHaveBeenCalled();
  await app.request('user:publishAllSavedAddresses', 'user:getAllSavedAddresses');
  await published;
  expect(listener).toHaveBeenCalledExactlyOnceWith([[]]);
});

it('registers the push token on sign-in, and removes it at the next start after an offline sign-out', async () => {
  const network = await FlakyProxy.to(backend.url);
  const proxiedBackend = Object.create(backend, { url: { value: network.url } }) as BackendProcess;
  const app = TestApp.start(proxiedBackend);
  const store = TestBed.inject(LocalStore);
  vi.spyOn(TestBed.inject(PushMessaging), 'token').mockImplementation(async () => {
    await store.set('pushToken', 'device-token');
    return 'device-token';
  });
  const uid = await app.signIn(asha);
  const tokens = async (app: TestApp) => (await app.documents.read(`users/${uid}`))?.deviceTokens;
  await vi.waitFor(async () => expect(await tokens(app)).toContain('device-token'));

  network.disconnect();
  await app.request('auth:logoutSuccess', 'auth:logout');
  TestBed.resetTestingModule(); // the app is closed
  network.restore();
  const restartedApp = TestApp.start(proxiedBackend);
  await vi.waitFor(async () => expect(await TestBed.inject(LocalStore).get('pushToken')).toBeUndefined());
  await restartedApp.signIn(asha);
  expect(await tokens(restartedApp)).not.toContain('device-token');
  network.close();
});

it('loads for the next user what was still loading at an offline sign-out', async () => {
  const network = await FlakyProxy.to(backend.url);
  const app = TestApp.start(Object.create(backend, { url: { value: network.url } }) as BackendProcess);
  const [bus, store] = [TestBed.inject(Bus), TestBed.inject(LocalStore)];
  const load = () => [
    TestBed.inject(VendorService).getExclusiveVendors(),
    TestBed.inject(StoreInfo).getStoreInfo(),
    TestBed.inject(ShopConnections).load(),
    bus.request('wishlist:getWishlist'),
  ];
  await app.signIn(asha);
  network.disconnect();
  await vi.waitFor(() => expect(TestBed.inject(Connection).isOpen).toBe(false));
  void bus.request('wishlist:heartClicked', 'tea', 'not_in_list');
  await vi.waitFor(async () => expect(await store.get('wishlistProducts')).toContain('tea'));
  void load();
  await app.request('auth:logoutSuccess', 'auth:logout');
  network.restore();
  await app.signIn(bo);
  await Promise.all(load());
  expect(TestBed.inject(ShopConnections).hasMap()).toBeDefined();
  network.close();
});

it('signs out a user who is blocked while the app is open, and shows the reason', async () => {
  const app = TestApp.start(backend);
  const presentAlert = vi.spyOn(TestBed.inject(Dialogs), 'presentAlert').mockResolvedValue();
  const uid = await app.signIn(bo);
  const administrator = await TestApp.startAsAdmin(backend);

  const ended = app.next('auth:signedOut');
  await administrator.request('user:userBlockedSuccessfully', 'user:blockUser', uid);
  await ended;
  await vi.waitFor(() =>
    expect(presentAlert).toHaveBeenCalledExactlyOnceWith('AUTH_SERVICE.admin_has_blocked_you'),
  );
  expect(await TestBed.inject(LocalStore).get('uid')).toBeUndefined();

  await app.request('auth:gotVerificationId', 'auth:login', bo);
  const [message] = await app.request('auth:incorrectOTP', 'auth:sendotp', await backend.lastOtp(bo));
  expect(message).toBe('AUTH_SERVICE.admin_has_blocked_you');
  await administrator.request('user:userUnblockedSuccessfully', 'user:unblockUser', uid);
  expect(await app.signIn(bo)).toBe(uid);
});
