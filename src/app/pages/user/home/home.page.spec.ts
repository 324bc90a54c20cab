import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular';
import type { LoginPopupSettings } from '#domain/settings/store-settings';
import type { Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { AuthService } from '#app/services/auth/auth.service';
import { UserService } from '#app/services/user/user.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import HomePage from './home.page.ts';

/** What the shop knows of the person besides. */
const record = { customerGstNo: '32AAAAA0000A1Z5' };

/** Texts stand for themselves; those of a request under way end as they do in every language. */
const busyTexts = ['checking', 'verifying', 'sending_otp', 'signing_in', 'saving'];
const texts = new Proxy({}, { get: (_, key: string) => (busyTexts.includes(key) ? `${key}...` : key) });

const fieldOf = {
  pincode: 'ion-input[name=pincode]',
  phone: 'ion-input[name=phone]',
  code: 'app-one-time-code input',
  name: 'ion-input[name=name]',
  email: 'ion-input[name=email]',
};
type Field = keyof typeof fieldOf;

interface SignInSituation extends ScreenOptions {
  loginPopup?: LoginPopupSettings;
}

async function open({ loginPopup, ...situation }: SignInSituation = {}) {
  const screen = await openScreen(HomePage, {
    ...situation,
    providers: [
      { provide: AdminSettingsService, useValue: { getSettingsData: async () => ({ loginPopup }) } },
      { provide: AuthService, useValue: {} },
      { provide: LabelService, useValue: { labels: { HOME: texts, SHARED: texts } } },
      { provide: UserService, useValue: { addPhoneNo: () => undefined, getUserDetails: async () => record } },
    ],
  });
  const { find, settled } = screen;
  const footer = () => find<HTMLIonButtonElement>('ion-footer ion-button');
  const fields = () => (Object.keys(fieldOf) as Field[]).filter(field => find(fieldOf[field]));
  // The first step hangs on what the phone remembers.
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
    type: (field: Field, text: string) => screen.type(fieldOf[field], text),
    async submit() {
      find('form').dispatchEvent(new Event('submit'));
      await settled();
    },
  };
}

afterEach(() => vi.useRealTimers());

it.each<[string, Partial<StoredValues>, Field]>([
  ['nothing is known of the place', {}, 'pincode'],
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
])('%s: it begins with the %s', async (_, stored, field) => {
  const signIn = await open({ stored });
  expect(signIn.fields).toEqual([field]);
  expect(signIn.button).toBe('submit (disabled)');
});

it('asks for a pincode that the shop delivers to, and remembers it', async () => {
  const signIn = await open();
  await signIn.type('pincode', '11000');
  expect(signIn.button).toBe('submit (disabled)');
  await signIn.type('pincode', '110001');
  await signIn.submit();
  expect(signIn.asked).toHaveBeenLastCalledWith('delivery-settings:checkPincode', '110001');
  expect(signIn.button).toBe('checking... (disabled)');

  await signIn.hear('delivery-settings:pincodeNotDeliverable');
  expect(signIn.find('.warning')).toBeTruthy();
  expect(signIn.button).toBe('submit (disabled)');
  await signIn.type('pincode', '560038');
  expect(signIn.find('.warning')).toBeNull();

  await signIn.submit();
  await signIn.hear('delivery-settings:pincodeDeliverable');
  expect(signIn.fields).toEqual(['phone']);
  expect(await signIn.store.get('checkPincode')).toBe(true);
});

it("closes with the phone's back key", async () => {
  const signIn = await open();
  const register = (_: number, act: (next: () => void) => unknown) => void act(() => undefined);
  TestBed.inject(Platform).backButton.next({ register } as never);
  await signIn.settled();
  expect(signIn.navigateRoot).toHaveBeenCalledWith('tabs');
});

const atPhone: ScreenOptions = { stored: { checkPincode: true } };
const phoneNo = '9876543210';
const number = `+91${phoneNo}`;

it.each<[string, Topics['auth:phoneAlreadyInUse'][0] | 'unknown', boolean, [Topic, string], string]>([
  ['of somebody who came with a code', 'otp', true, ['auth:login', number], 'sending_otp... (disabled)'],
  ['of somebody without a mode', undefined, true, ['auth:login', number], 'sending_otp... (disabled)'],
  ['of a Google account', 'google', true, ['auth:googleLogin', number], 'signing_in... (disabled)'],
  ['of a Facebook account', 'facebook', true, ['auth:fbLogin', number], 'signing_in... (disabled)'],
  ['of an Apple account', 'apple', true, ['auth:appleLogin', number], 'signing_in... (disabled)'],
  ['of nobody', 'unknown', false, ['auth:login', number], 'sending_otp... (disabled)'],
  [
    'of nobody, with other accounts allowed',
    'unknown',
    true,
    ['auth:checkUserStatus', number],
    'submit (disabled)',
  ],
])('a number %s', async (_, mode, socialSigin, asked, button) => {
  const signIn = await open({ ...atPhone, environment: { socialSigin } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  expect(signIn.asked).toHaveBeenLastCalledWith('auth:checkUserStatus', number);
  if (mode === 'unknown') await signIn.hear('auth:newUser');
  else await signIn.hear('auth:phoneAlreadyInUse', mode);
  expect(signIn.asked).toHaveBeenLastCalledWith(...asked);
  expect(signIn.button).toBe(button);
});

it('offers other ways again when the chosen one fails', async () => {
  const signIn = await open({ ...atPhone, environment: { socialSigin: true } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.hear('auth:newUser');
  expect(signIn.find('[aria-label=Apple]')).toBeNull(); // only on its own phones

  await signIn.press('[aria-label=Google]');
  expect(signIn.asked).toHaveBeenLastCalledWith('auth:googleLogin', number);
  expect(signIn.find('[aria-label=Google]')).toBeNull();
  await signIn.hear('auth:signInFailed', 'Google said no');
  expect(signIn.told).toHaveBeenLastCalledWith('Google said no');
  expect(signIn.find('[aria-label=Google]')).toBeTruthy();

  await signIn.type('phone', phoneNo.slice(1));
  expect(signIn.find('[aria-label=Google]')).toBeNull();
});

it('lets people in by code when somebody else had typed their number at Google', async () => {
  const signIn = await open({ ...atPhone, environment: { socialSigin: true } });
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.hear('auth:phoneAlreadyInUse', 'google');
  await signIn.hear('auth:signInFailed', 'Google said no');
  await signIn.press('ion-content ion-button');
  expect(signIn.asked).toHaveBeenLastCalledWith('auth:login', number);
});

async function atCode() {
  const signIn = await open(atPhone);
  await signIn.type('phone', phoneNo);
  await signIn.submit();
  await signIn.hear('auth:gotVerificationId');
  return signIn;
}

it('takes a new person from the code to their name', async () => {
  const signIn = await atCode();
  await signIn.type('code', '12 345');
  expect(signIn.button).toBe('submit (disabled)');
  await signIn.type('code', '123 456');
  await signIn.submit();
  expect(signIn.asked).toHaveBeenLastCalledWith('auth:sendotp', '123456');
  expect(signIn.button).toBe('verifying... (disabled)');

  await signIn.hear('auth:incorrectOTP', 'Wrong code');
  expect(signIn.told).toHaveBeenLastCalledWith('Wrong code');
  expect(signIn.button).toBe('submit'); // the code is still there to be corrected

  await signIn.hear('user:userCreatedSuccessfully', 'u1', 'user', '', number, 'otp');
  expect(signIn.fields).toEqual(['name', 'email']);
  expect(signIn.button).toBe('save (disabled)');
  expect(await signIn.store.get('uid')).toBe('u1');

  await signIn.type('name', 'Asha');
  await signIn.type('email', 'asha@example.info');
  await signIn.submit();
  expect(signIn.told).toHaveBeenLastCalledWith('please_enter_email_address');
  await signIn.type('email', 'asha@example.com');
  await signIn.submit();
  expect(signIn.asked).toHaveBeenLastCalledWith(
    'user:updateNameOfNewUser',
    'Asha',
    'asha@example.com',
    'u1',
    number,
    '',
    '',
    '',
  );
  expect(signIn.button).toBe('saving... (disabled)');

  await signIn.hear('user:updateNameOfNewUserSuccess');
  expect(signIn.asked).toHaveBeenLastCalledWith('best-sellers:getBestSellersForShopCategory');
  expect(signIn.navigateRoot).toHaveBeenCalledWith('tabs');
});

it('tries a code once, however quickly one taps twice', async () => {
  const signIn = await atCode();
  await signIn.type('code', '123456');
  signIn.asked.mockClear();
  await Promise.all([signIn.submit(), signIn.submit()]);
  expect(signIn.asked).toHaveBeenCalledExactlyOnceWith('auth:sendotp', '123456');
});

it('sends one more code, after a minute', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const signIn = await atCode();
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
  expect(signIn.asked).toHaveBeenLastCalledWith('auth:login', number);
  expect([timer(), resend().disabled]).toEqual(['00:60', true]);
  await signIn.hear('auth:signInFailed', 'No network');
  expect(resend().disabled).toBe(false); // nothing was sent, so it does not count

  await signIn.press('.resend ion-button');
  await signIn.hear('auth:gotVerificationId');
  await wait(60);
  await signIn.press('.resend ion-button');
  expect(signIn.told).toHaveBeenLastCalledWith('too_many_otp_attempts');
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
])('a failure at the %s leaves a button that works', async (field, text, request, told) => {
  const signIn = await {
    pincode: () => open(),
    phone: () => open(atPhone),
    code: atCode,
    name: () => open({ inputs: { onlyIdentity: true, phoneNo: number } }),
  }[field as 'pincode' | 'phone' | 'code' | 'name']();
  await signIn.type(field, text);
  await signIn.submit();
  expect(signIn.button).toContain('...');
  if (request === 'blocked') await signIn.hear('auth:blockUserForTooManyOTP');
  else await signIn.hear('requestFailed', request as never);
  expect(signIn.told).toHaveBeenLastCalledWith(told);
  expect(signIn.button).toMatch(/^(submit|save)$/);
});

it.each<[string, LoginPopupSettings | undefined, object, Field[]]>([
  ['as the app comes', undefined, { userName: 'Asha', phoneNo: number }, ['name', 'email']],
  ['by the shop without e-mail', { name: true, dob: true }, { userName: 'Asha', phoneNo: number }, ['name']],
  ['without a number', { email: true }, { userName: 'Asha' }, ['phone', 'email']],
  ['without a name, though the shop asks for none', { email: true }, { phoneNo: number }, ['name', 'email']],
])('a person who is signed in is asked what is missing: %s', async (_, loginPopup, person, fields) => {
  const signIn = await open({ loginPopup, inputs: { onlyIdentity: true, showIdentity: true, ...person } });
  expect(signIn.fields).toEqual(fields);
});

it('takes the number of somebody who had none, and loses nothing that the shop knew', async () => {
  const today = new Date().toISOString();
  const inputs = { onlyIdentity: true, showIdentity: true, userId: 'u1', userName: 'Asha', birthday: today };
  const signIn = await open({ inputs });
  expect(signIn.button).toBe('submit (disabled)');
  await signIn.type('phone', '+91 98765 43210');
  await signIn.submit();
  expect(signIn.asked).toHaveBeenLastCalledWith(
    'user:updateNameOfNewUser',
    'Asha',
    '',
    'u1',
    phoneNo,
    '',
    record.customerGstNo,
    '',
  );
});
