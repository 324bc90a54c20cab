import { TestBed } from '@angular/core/testing';
import type { Provider } from '#domain/cloud/protocol';
import type { LoginPopupSettings } from '#domain/settings/store-settings';
import type { Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Platform } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { AuthService } from '#app/services/auth/auth.service';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { UserService } from '#app/services/user/user.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import HomePage from './home.page.ts';

/** Fields of the stored user that the page does not receive as inputs. */
const storedUser = { customerGstNo: '32AAAAA0000A1Z5' };

/** Each label is its own key. */
const texts = new Proxy({}, { get: (_, key) => key });

const fieldSelectors = {
  pincode: 'ion-input[name=pincode]',
  phone: 'ion-input[name=phone]',
  code: 'app-one-time-code input',
  name: 'ion-input[name=name]',
  email: 'ion-input[name=email]',
};
type Field = keyof typeof fieldSelectors;

interface SignInOptions extends ScreenOptions {
  loginPopup?: LoginPopupSettings;
  /** The social sign-ins that work on this device. */
  signInProviders?: readonly Provider[];
  getUserDetails?: () => Promise<object>;
}

async function open({
  loginPopup,
  signInProviders = ['google', 'facebook', 'apple'],
  getUserDetails = async () => storedUser,
  ...options
}: SignInOptions = {}) {
  const screen = await openScreen(HomePage, {
    ...options,
    providers: [
      { provide: AdminSettingsService, useValue: { getSettingsData: async () => ({ loginPopup }) } },
      { provide: AuthService, useValue: {} },
      { provide: DeliverySettingsService, useValue: { deliverySettingsDataInStorage: async () => {} } },
      { provide: LabelService, useValue: { labels: { HOME: texts, SHARED: texts } } },
      {
        provide: ShopConnections,
        useValue: { load: async () => {}, signInProviders: () => signInProviders },
      },
      {
        provide: UserService,
        useValue: { addPhoneNo: () => undefined, getUserDetails },
      },
    ],
  });
  const { find, settled } = screen;
  const footer = () => find<HTMLIonButtonElement>('ion-footer ion-button');
  const fields = () => (Object.keys(fieldSelectors) as Field[]).filter(field => find(fieldSelectors[field]));
  // The first step depends on local storage, which is read asynchronously.
  await vi.waitFor(async () => {
    await settled();
    expect(fields()).not.toEqual([]);
  });

  return {
    ...screen,
    store: TestBed.inject(LocalStore),
    get fields() {
      return fields();
    },
    get button() {
      return footer().textContent.trim() + (footer().disabled ? ' (disabled)' : '');
    },
    type: (field: Field, text: string) => screen.type(fieldSelectors[field], text),
    async submit() {
      find('form').dispatchEvent(new Event('submit'));
      await settled();
    },
  };
}

it.each<[string, Partial<StoredValues>, Field]>([
  ['the location is unknown', {}, 'pincode'],
  ['the pincode was served before', { checkPincode: true }, 'phone'],
  [
    'the shop delivers everywhere',
    { deliverySettings: { isAllowAllPincodes: true, deliveryPincodes: [] } },
    'phone',
  ],
  [
    'only some pincodes are served',
    { deliverySettings: { isAllowAllPincodes: false, deliveryPincodes: [] } },
    'pincode',
  ],
])('when %s, starts with the right step', async (_, stored, field) => {
  const signIn = await open({ stored });
  expect(signIn.fields).toEqual([field]);
  expect(signIn.button).toBe(field === 'pincode' ? 'HOME.skip' : 'HOME.submit (disabled)');
});

it('requires a deliverable pincode and remembers the result', async () => {
  const signIn = await open();
  await signIn.type('pincode', '11000');
  expect(signIn.button).toBe('HOME.submit (disabled)');
  await signIn.type('pincode', '110001');
  await signIn.submit();
  expect(signIn.published).toHaveBeenLastCalledWith('delivery-settings:checkPincode', '110001');
  expect(signIn.button).toBe('HOME.checking (disabled)');

  await signIn.emit('delivery-settings:pincodeNotDeliverable');
  expect(signIn.find('.warning')).toBeTruthy();
  expect(signIn.button).toBe('HOME.skip');
  await signIn.type('pincode', '560038');
  expect(signIn.find('.warning')).toBeNull();

  await signIn.submit();
  await signIn.emit('delivery-settings:pincodeDeliverable');
  expect(signIn.fields).toEqual(['phone']);
  expect(await signIn.store.get('checkPincode')).toBe(true);
});

it('closes on the hardware back button', async () => {
  const signIn = await open();
  const register = (_: number, handler: (next: () => void) => unknown) => void handler(() => undefined);
  TestBed.inject(Platform).backButton.next({ register } as never);
  await signIn.settled();
  expect(signIn.navigateRoot).toHaveBeenCalledWith('tabs');
});

const atPhoneStep: ScreenOptions = { stored: { checkPincode: true } };
const phoneNo = '9876543210';
const number = `+91${phoneNo}`;

it.each<[string, Topics['auth:phoneAlreadyInUse'][0] | 'unknown', boolean, [Topic, string], string]>([
  ['a user who signed up by code', 'otp', true, ['auth:login', number], 'HOME.sending_otp (disabled)'],
  ['a user without a sign-in mode', undefined, true, ['auth:login', number], 'HOME.sending_otp (disabled)'],
  ['a Google account', 'google', true, ['auth:googleLogin', number], 'HOME.signing_in (disabled)'],
  ['a Facebook account', 'facebook', true, ['auth:fbLogin', number], 'HOME.signing_in (disabled)'],
  ['an Apple account', 'apple', true, ['auth:appleLogin', number], 'HOME.signing_in (disabled)'],
  ['a new user', 'unknown', false, ['auth:login', number], 'HOME.sending_otp (disabled)'],
  [
    'a new user, with social sign-in enabled',
    'unknown',
    true,
    ['auth:checkUserStatus', number],
    'HOME.sign_in_with_otp',
  ],
])('picks the sign-in method for the number of %s', async (_, mode, socialSigin, request, button) => {
  const signIn = await open({ ...atPhoneStep, environment: { socialSigin } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  expect(signIn.published).toHaveBeenLastCalledWith('auth:checkUserStatus', number);
  if (mode === 'unknown') await signIn.emit('auth:newUser');
  else await signIn.emit('auth:phoneAlreadyInUse', mode);
  expect(signIn.published).toHaveBeenLastCalledWith(...request);
  expect(signIn.button).toBe(button);
});

it('offers the sign-in methods again when the chosen one fails', async () => {
  const signIn = await open({ ...atPhoneStep, environment: { socialSigin: true } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.emit('auth:newUser');
  expect(signIn.find('[aria-label=Apple]')).toBeNull(); // only on iOS

  await signIn.press('[aria-label=Google]');
  expect(signIn.published).toHaveBeenLastCalledWith('auth:googleLogin', number);
  expect(signIn.find('[aria-label=Google]')).toBeNull();
  await signIn.emit('auth:signInFailed', 'Google said no');
  expect(signIn.notified).toHaveBeenLastCalledWith('Google said no');
  expect(signIn.find('[aria-label=Google]')).toBeTruthy();

  await signIn.type('phone', phoneNo.slice(1));
  expect(signIn.find('[aria-label=Google]')).toBeNull();
});

it("allows sign-in by code when another user's Google account claims the number", async () => {
  const signIn = await open({ ...atPhoneStep, environment: { socialSigin: true } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.emit('auth:phoneAlreadyInUse', 'google');
  await signIn.emit('auth:signInFailed', 'Google said no');
  await signIn.submit();
  expect(signIn.published).toHaveBeenLastCalledWith('auth:login', number);
});

it('sends a code where no provider works, as in the browser of a real shop', async () => {
  const signIn = await open({ ...atPhoneStep, environment: { socialSigin: true }, signInProviders: [] });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.emit('auth:phoneAlreadyInUse', 'google');
  expect(signIn.published).toHaveBeenLastCalledWith('auth:login', number);
});

async function openAtCodeStep() {
  const signIn = await open(atPhoneStep);
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.emit('auth:gotVerificationId');
  return signIn;
}

it('asks a new user for their name after the code', async () => {
  const signIn = await openAtCodeStep();
  await signIn.type('code', '12 345');
  expect(signIn.button).toBe('HOME.submit (disabled)');
  await signIn.type('code', '123 456');
  await signIn.submit();
  expect(signIn.published).toHaveBeenLastCalledWith('auth:sendotp', '123456');
  expect(signIn.button).toBe('HOME.verifying (disabled)');

  await signIn.emit('auth:incorrectOTP', 'Wrong code');
  expect(signIn.find('app-field-error').textContent).toBe('Wrong code');
  expect(signIn.button).toBe('HOME.submit'); // the code is still there to be corrected

  await signIn.emit('user:userCreatedSuccessfully', 'u1', 'user', '', number, 'otp');
  expect(signIn.fields).toEqual(['name', 'email']);
  expect(signIn.button).toBe('HOME.save (disabled)');
  expect(await signIn.store.get('uid')).toBe('u1');

  await signIn.type('name', 'Asha');
  await signIn.type('email', 'asha@example');
  await signIn.submit();
  expect(signIn.find('app-field-error').textContent).toBe('please_enter_email_address');
  await signIn.type('email', 'asha@example.com');
  await signIn.submit();
  expect(signIn.published).toHaveBeenLastCalledWith(
    'user:updateNameOfNewUser',
    'Asha',
    'asha@example.com',
    'u1',
    number,
    '',
    '',
    '',
  );
  expect(signIn.button).toBe('HOME.saving (disabled)');

  await signIn.emit('user:updateNameOfNewUserSuccess');
  expect(signIn.published).toHaveBeenLastCalledWith('best-sellers:getBestSellersForShopCategory');
  expect(signIn.navigateRoot).toHaveBeenCalledWith('tabs');
});

it('submits a code once on a double tap', async () => {
  const signIn = await openAtCodeStep();
  await signIn.type('code', '123456');
  signIn.published.mockClear();
  await Promise.all([signIn.submit(), signIn.submit()]);
  expect(signIn.published).toHaveBeenCalledExactlyOnceWith('auth:sendotp', '123456');
});

it('allows one resend, after a minute', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const signIn = await openAtCodeStep();
  const resend = () => signIn.find<HTMLIonButtonElement>('.resend ion-button')!;
  const timer = () => signIn.find('.timer:not(.over)')?.textContent.trim();
  const wait = async (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    await signIn.settled();
  };
  expect(timer()).toBe('00:60');
  await wait(59);
  expect([timer(), resend().disabled]).toEqual(['00:01', true]);
  await wait(1);
  expect([timer(), resend().disabled]).toEqual([undefined, false]);

  await signIn.press('.resend ion-button');
  expect(signIn.published).toHaveBeenLastCalledWith('auth:login', number);
  expect([timer(), resend().disabled]).toEqual(['00:60', true]);
  await signIn.emit('auth:signInFailed', 'No network');
  expect(resend().disabled).toBe(false); // nothing was sent, so it does not count

  await signIn.press('.resend ion-button');
  await signIn.emit('auth:gotVerificationId');
  await wait(60);
  await signIn.press('.resend ion-button');
  expect(signIn.notified).toHaveBeenLastCalledWith('too_many_otp_attempts');
  expect(resend().disabled).toBe(true);
  await wait(60);
  expect(resend().disabled).toBe(true);
});

it.each<[Field, string, Topic | 'blocked', string]>([
  ['pincode', '560038', 'delivery-settings:checkPincode', 'some_issue_msg'],
  ['phone', phoneNo, 'auth:checkUserStatus', 'some_issue_msg'],
  ['phone', phoneNo, 'blocked', 'too_many_otp_attempts'],
  ['code', '123456', 'auth:sendotp', 'some_issue_msg'],
  ['name', 'Asha', 'user:updateNameOfNewUser', 'some_issue_msg'],
])('re-enables the button after a failure at the %s step', async (field, text, request, message) => {
  const signIn = await {
    pincode: () => open(),
    phone: () => open(atPhoneStep),
    code: openAtCodeStep,
    name: () => open({ inputs: { onlyIdentity: true, phoneNo: number } }),
  }[field as 'pincode' | 'phone' | 'code' | 'name']();
  await signIn.type(field, text);
  await signIn.submit();
  expect(signIn.button).toContain('(disabled)');
  if (request === 'blocked') await signIn.emit('auth:blockUserForTooManyOTP');
  else await signIn.emit('requestFailed', request as never);
  expect(signIn.notified).toHaveBeenLastCalledWith(message);
  expect(signIn.button).toMatch(/^HOME\.(submit|save)$/);
});

it.each<[string, LoginPopupSettings | undefined, object, Field[]]>([
  ['default settings', undefined, { userName: 'Asha', phoneNo: number }, ['name', 'email']],
  ['email switched off', { name: true, dob: true }, { userName: 'Asha', phoneNo: number }, ['name']],
  ['without a number', { email: true }, { userName: 'Asha' }, ['phone', 'email']],
  ['without a name, though the shop asks for none', { email: true }, { phoneNo: number }, ['name', 'email']],
])('asks a signed-in user for missing details: %s', async (_, loginPopup, user, fields) => {
  const signIn = await open({ loginPopup, inputs: { onlyIdentity: true, ...user } });
  expect(signIn.fields).toEqual(fields);
});

it.each([
  ['known', async () => storedUser, [storedUser.customerGstNo, '']],
  ['still loading', () => new Promise<object>(() => {}), [undefined, undefined]],
])(
  'saves a missing phone number without clearing other fields that are %s',
  async (_, getUserDetails, others) => {
    const inputs = { onlyIdentity: true, userId: 'u1', userName: 'Asha' };
    const signIn = await open({ getUserDetails, inputs });
    expect(signIn.button).toBe('HOME.submit (disabled)');
    await signIn.type('phone', '+91 98765 43210');
    await signIn.submit();
    expect(signIn.published).toHaveBeenLastCalledWith(
      'user:updateNameOfNewUser',
      'Asha',
      '',
      'u1',
      phoneNo,
      '',
      ...others,
    );
  },
);
