import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  effect,
  inject,
  model,
  type ModelSignal,
  signal,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonInput,
  IonToolbar,
  Platform,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { isToday } from 'date-fns';
import type { Subscription } from 'rxjs';
import type { LoginPopupSettings } from '#domain/settings/store-settings';
import { digitsOf } from '#domain/text/digits';
import { isEmailAddress } from '#domain/user/email-address';
import { nationalNumber } from '#domain/user/phone-number';
import { defaultUserName, type SignInMode } from '#domain/user/user';
import type { Topic } from '#app/bus/bus';
import { activePageBus } from '#app/bus/screen-bus';
import type { Topics } from '#app/bus/topics';
import { DateFieldComponent } from '#app/components/ui/date-field/date-field.component';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { LabelService } from '#app/platform/labels/label.service';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { AuthService } from '#app/services/auth/auth.service';
import { SharedService } from '#app/services/shared/shared.service';
import { UserService } from '#app/services/user/user.service';
import { OneTimeCodeComponent } from './one-time-code.component.ts';
import { ResendCountdown } from './resend-countdown.ts';

const providerSignIn = {
  google: 'auth:googleLogin',
  facebook: 'auth:fbLogin',
  apple: 'auth:appleLogin',
} as const satisfies Record<Exclude<SignInMode, 'otp'>, Topic>;
type Provider = keyof typeof providerSignIn;

/** Of pincodes and of codes. */
const codeLength = 6;

/**
 * People sign in here, and say who they are when the shop does not know it yet. One step at a time is open; the
 * services do the work, and their answers lead to the next one.
 */
@Component({
  selector: 'app-home',
  imports: [
    DateFieldComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonInput,
    IonToolbar,
    NgTemplateOutlet,
    OneTimeCodeComponent,
    TranslatePipe,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.css',
})
export default class HomePage {
  readonly showPincode = model(false);
  readonly showSignin = model(false);
  readonly showVerifyOtp = model(false);
  readonly showIdentity = model(false);
  /** Somebody is signed in already; the shop only lacks their name or their number. */
  readonly onlyIdentity = model(false);
  /** The identity step asks for the number too. */
  readonly showPhoneNo = model(false);
  /** Then it asks for the name whatever the shop has chosen, since nobody could go on without one. */
  protected readonly isNameMissing = signal(false);

  /** While a request is under way it says so, in a text with full stops. */
  readonly btnTxt = model('');
  readonly userId = model('');
  readonly userName = model('');
  readonly userEmail = model('');
  /** Without the country code while it is typed. */
  readonly phoneNo = model('');
  readonly birthday = model('');

  protected readonly pincode = signal('');
  protected readonly notDeliverable = signal(false);
  /** Nobody has this number yet, so that a way to sign in can be chosen. */
  protected readonly newUser = signal(false);
  protected readonly isTooManyOtp = signal(false);
  protected readonly otpValue = signal('');
  protected readonly resendCountdown = new ResendCountdown();
  protected readonly userGst = signal('');
  protected readonly customInput = signal('');
  protected readonly loginPopupSettings = signal<LoginPopupSettings>({ name: true, email: true, dob: true });
  protected readonly maxDate = new Date().toISOString();
  protected readonly iosDevice = inject(NativeApp).isIos;

  /** On the left, since a number reads from left to right in every language. */
  protected readonly countryCodeSlot = document.documentElement.dir === 'rtl' ? 'end' : 'start';

  protected readonly close = modalCloser();

  private readonly config = inject(ConfigService);
  protected readonly environment = signal(this.config.environment);
  protected readonly taxType = computed(() => this.environment().taxType || 'GST');

  protected readonly isBusy = computed(() => this.btnTxt().includes('...'));
  protected readonly isFooterDisabled = computed(
    () => this.isBusy() || this.notDeliverable() || this.newUser() || !this.isStepComplete(),
  );
  private readonly isPhoneNoComplete = computed(
    () => this.phoneNo().length >= this.environment().phoneLength,
  );
  private readonly isStepComplete = computed(() => {
    if (this.showPincode()) return this.pincode().length === codeLength;
    if (this.showSignin()) return this.isPhoneNoComplete();
    if (this.showVerifyOtp()) return this.otpValue().length === codeLength;
    return !!this.userName().trim() && (!this.showPhoneNo() || this.isPhoneNoComplete());
  });

  private readonly adminSettings = inject(AdminSettingsService);
  private readonly auth = inject(AuthService);
  private readonly bus = activePageBus('home-page');
  private readonly labels = inject(LabelService);
  private readonly platform = inject(Platform);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private readonly user = inject(UserService);

  private readonly codeField = viewChild(OneTimeCodeComponent);
  private readonly phoneField = viewChild<IonInput>('phoneField');
  private pincodeIsDone = false;
  /** The ways to sign in come back when the chosen one fails. */
  private hasOtherWays = false;
  private backKey: Subscription | undefined;
  private countResendBtnClicked = 0;
  private lastRequest: Topic | undefined;

  constructor() {
    effect(() => this.codeField()?.focus());
    effect(() => {
      const field = this.phoneField();
      // As the first field it would bring the keyboard up while the sheet still moves.
      if (this.pincodeIsDone) void field?.getInputElement().then(input => input.focus());
    });
  }

  ionViewWillEnter(): void {
    this.environment.set(this.config.environment);
    this.btnTxt.set(this.texts.submit);
    this.listen();
    if (this.onlyIdentity()) {
      this.askIdentity();
      void this.keepOtherAnswers();
    } else void this.chooseFirstStep();
    void this.readLoginPopupSettings();
    // A sheet that no tap beside it closes ignores this key too, and the tabs below would answer it.
    this.backKey = this.platform.backButton.subscribeWithPriority(1, () => this.close());
  }

  ionViewWillLeave(): void {
    this.backKey?.unsubscribe();
  }

  private listen(): void {
    this.bus.on('delivery-settings:pincodeDeliverable', () => this.pincodeDeliverable());
    this.bus.on('delivery-settings:pincodeNotDeliverable', () => this.pincodeNotDeliverable());
    this.bus.on('auth:phoneAlreadyInUse', mode => this.phoneAlreadyInUse(mode));
    this.bus.on('auth:newUser', () => this.offerWaysToSignIn());
    this.bus.on('auth:gotVerificationId', () => this.gotVerificationId());
    this.bus.on('auth:blockUserForTooManyOTP', () => this.blockUserForTooManyOTP());
    this.bus.on('auth:incorrectOTP', message => this.tryAgain(message));
    this.bus.on('auth:signInFailed', message => this.signInFailed(message));
    this.bus.on('user:userAlreadyExists', uid => this.userAlreadyExists(uid));
    this.bus.on('user:userCreatedSuccessfully', (uid, name, email, phoneNo) =>
      this.userCreatedSuccessfully(uid, name, email, phoneNo),
    );
    this.bus.on('user:updateNameOfNewUserSuccess', () => this.finishSignIn());
    this.bus.on('requestFailed', request => {
      if (request === this.lastRequest) this.signInFailed(this.labels.labels.SHARED.some_issue_msg);
    });
  }

  private async chooseFirstStep(): Promise<void> {
    const deliverySettings = await this.shared.getStorageDeliverySettings();
    const isPincodeServed = await this.shared.getStorageCheckPincode();
    const region = await this.shared.getStorageRegion();
    this.open(
      isPincodeServed || deliverySettings?.isAllowAllPincodes || region ? this.showSignin : this.showPincode,
    );
  }

  /** The opener does not know them; saved empty, they would be lost. */
  private async keepOtherAnswers(): Promise<void> {
    const { customerGstNo = '', customInput = '' } = (await this.user.getUserDetails(this.userId())) ?? {};
    this.userGst.set(customerGstNo);
    this.customInput.set(customInput);
  }

  private async readLoginPopupSettings(): Promise<void> {
    const loginPopup = (await this.adminSettings.getSettingsData())?.loginPopup;
    if (loginPopup && Object.keys(loginPopup).length) this.loginPopupSettings.set(loginPopup);
  }

  protected pressFooter(): void {
    const { checking, verifying } = this.texts;
    if (this.showPincode()) this.request(checking, 'delivery-settings:checkPincode', this.pincode());
    else if (this.showSignin()) this.request(verifying, 'auth:checkUserStatus', this.fullPhoneNo);
    else if (this.showVerifyOtp()) this.request(verifying, 'auth:sendotp', this.otpValue());
    else this.saveIdentity();
  }

  private saveIdentity(): void {
    if (this.userEmail() && !isEmailAddress(this.userEmail())) {
      this.tell(this.texts.please_enter_email_address);
      return;
    }
    this.request(
      this.texts.saving,
      'user:updateNameOfNewUser',
      this.userName(),
      this.userEmail(),
      this.userId(),
      this.phoneNo(),
      this.birthday(),
      this.userGst(),
      this.customInput(),
    );
  }

  protected typePincode(field: IonInput): void {
    this.pincode.set(digitsOf(String(field.value)).slice(0, codeLength));
    field.value = this.pincode();
    this.notDeliverable.set(false);
  }

  protected askPhoneNo(): void {
    this.btnTxt.set(this.texts.submit);
    this.notDeliverable.set(false);
    this.pincodeIsDone = true;
    this.open(this.showSignin);
  }

  protected typePhoneNo(field: IonInput): void {
    const { defaultCountryCode, phoneLength } = this.environment();
    this.phoneNo.set(nationalNumber(String(field.value), defaultCountryCode, phoneLength));
    field.value = this.phoneNo();
    this.isTooManyOtp.set(false);
    this.newUser.set(false);
    this.hasOtherWays = false;
  }

  protected signInWithOtp(): void {
    this.newUser.set(false);
    this.request(this.texts.sending_otp, 'auth:login', this.fullPhoneNo);
  }

  protected signInWith(provider: Provider): void {
    this.newUser.set(false);
    this.request(this.texts.submit, providerSignIn[provider], this.fullPhoneNo);
  }

  /** Once an opening: each code costs the shop a message. */
  protected resendCode(): void {
    this.resendCountdown.showResendBtn.set(false);
    if (++this.countResendBtnClicked > 1) {
      this.tell(this.texts.too_many_otp_attempts);
      return;
    }
    this.resendCountdown.start();
    this.request(this.btnTxt(), 'auth:login', this.fullPhoneNo);
  }

  private pincodeDeliverable(): void {
    this.askPhoneNo();
    void this.store.set('checkPincode', true);
  }

  private pincodeNotDeliverable(): void {
    this.btnTxt.set(this.texts.submit);
    this.notDeliverable.set(true);
  }

  /** Whoever came with a provider's account comes in with it again, unless somebody else has typed their number. */
  private phoneAlreadyInUse(mode: SignInMode = 'otp'): void {
    if (mode === 'otp') return this.signInWithOtp();
    this.hasOtherWays = true;
    this.request(this.texts.signing_in, providerSignIn[mode], this.fullPhoneNo);
  }

  private offerWaysToSignIn(): void {
    if (!this.environment().socialSigin) return this.signInWithOtp();
    this.newUser.set(true);
    this.hasOtherWays = true;
    this.btnTxt.set(this.texts.submit);
  }

  private gotVerificationId(): void {
    if (this.showIdentity()) return; // a repeated code that came after the sign-in
    this.user.addPhoneNo(this.fullPhoneNo);
    this.btnTxt.set(this.texts.submit);
    this.isTooManyOtp.set(false);
    this.open(this.showVerifyOtp);
    this.resendCountdown.start();
  }

  private blockUserForTooManyOTP(): void {
    this.isTooManyOtp.set(true);
    this.tryAgain(this.texts.too_many_otp_attempts);
  }

  private signInFailed(message: string): void {
    const wasResending = this.showVerifyOtp() && this.lastRequest === 'auth:login';
    if (wasResending) {
      this.countResendBtnClicked = 0;
      this.resendCountdown.end();
    }
    this.newUser.set(this.showSignin() && this.hasOtherWays);
    this.tryAgain(message);
  }

  private tryAgain(message: string): void {
    this.btnTxt.set(this.showIdentity() ? this.texts.save : this.texts.submit);
    this.tell(message);
  }

  private tell(message: string): void {
    void this.shared.presentToast(message, 2000, 'above-footer');
  }

  private userAlreadyExists(uid: string): void {
    this.userId.set(uid);
    void this.store.set('uid', uid);
    this.finishSignIn();
  }

  private userCreatedSuccessfully(uid: string, name: string, email: string, phoneNo: string): void {
    this.userId.set(uid);
    void this.store.set('uid', uid);
    this.btnTxt.set(this.texts.save);
    this.userName.set(name);
    this.userEmail.set(email);
    this.phoneNo.set(phoneNo);
    this.askIdentity();
    void this.auth.loading?.dismiss();
  }

  private askIdentity(): void {
    if (this.userName() === defaultUserName) this.userName.set('');
    // Stands for a birthday that nobody has told; saved untouched, it would be wrong.
    if (isToday(this.birthday())) this.birthday.set('');
    this.isNameMissing.set(!this.userName());
    this.showPhoneNo.set(!this.phoneNo());
    this.open(this.showIdentity);
  }

  private finishSignIn(): void {
    this.bus.publish('chat:getUnreadMsgOfAdmin', this.userId());
    this.bus.publish('best-sellers:getBestSellersForShopCategory');
    if (this.environment().multiRegion) {
      this.shared.regionEvSubscribed = false;
      this.bus.publish('multi-region:getActiveStatus');
    }
    void this.auth.loading?.dismiss();
    void this.close();
  }

  private open(step: ModelSignal<boolean>): void {
    for (const each of [this.showPincode, this.showSignin, this.showVerifyOtp, this.showIdentity])
      each.set(each === step);
  }

  private request<T extends Topic>(busyText: string, topic: T, ...args: Topics[T]): void {
    if (this.isBusy() && topic === this.lastRequest) return; // a second tap
    this.btnTxt.set(busyText);
    this.lastRequest = topic;
    this.bus.publish(topic, ...args);
  }

  private get fullPhoneNo(): string {
    return this.environment().defaultCountryCode + this.phoneNo();
  }

  private get texts() {
    return this.labels.labels.HOME;
  }
}
