import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { deliversEverywhere } from '#domain/delivery/delivers-to';
import { cleanPincode, isPincodeTooShort, pincodeKeyboard } from '#domain/delivery/typed-pincode';
import type { LoginPopupSettings } from '#domain/settings/store-settings';
import { isNationalNumber } from '#domain/user/phone-number';
import type { SignInMode } from '#domain/user/user';
import type { Topic } from '#app/bus/bus';
import { activePageBus } from '#app/bus/screen-bus';
import type { Topics } from '#app/bus/topics';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { ShopLogoComponent } from '#app/components/ui/shop-logo/shop-logo.component';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonToolbar,
} from '#app/platform/ionic';
import { IonInput } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { handleBackButton } from '#app/platform/navigation/handle-back-button';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import type { OptionalInput } from '#app/platform/navigation/page-inputs';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { AuthService } from '#app/services/auth/auth.service';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { MultiRegionService } from '#app/services/multi-region/multi-region.service';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { UserService } from '#app/services/user/user.service';
import { IdentityFormComponent } from './identity-form.component.ts';
import { OneTimeCodeComponent } from './one-time-code.component.ts';
import { PhoneNumberComponent } from './phone-number.component.ts';
import { ResendCountdown } from './resend-countdown.ts';

const providerSignIn = {
  google: 'auth:googleLogin',
  facebook: 'auth:fbLogin',
  apple: 'auth:appleLogin',
} as const satisfies Record<Exclude<SignInMode, 'otp'>, Topic>;
type Provider = keyof typeof providerSignIn;

/** Number of digits in a one-time code. */
const CODE_LENGTH = 6;

type Step = 'pincode' | 'phone' | 'code' | 'identity';

/** The footer button's label while a request is in progress. */
type ProgressLabel =
  'HOME.checking' | 'HOME.verifying' | 'HOME.sending_otp' | 'HOME.signing_in' | 'HOME.saving';

/**
 * The sign-in modal, which also collects a user's missing details. It shows one step at a time: each step
 * publishes a request, and the service's response opens the next step.
 */
@Component({
  selector: 'app-home',
  imports: [
    FieldErrorComponent,
    FormsModule,
    IdentityFormComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonInput,
    IonToolbar,
    OneTimeCodeComponent,
    PhoneNumberComponent,
    RichLabelComponent,
    ShopLogoComponent,
    TranslatePipe,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.css',
})
export default class HomePage {
  /** The user is already signed in; only their name or phone number is missing. */
  readonly onlyIdentity: OptionalInput<boolean> = input(false);
  readonly userId = model('');
  readonly userName = model('');
  readonly userEmail = model('');
  /** Without the country code while it is typed. */
  readonly phoneNo = model('');
  readonly birthday = model('');

  /** Undefined until stored values have decided which step is the first. */
  protected readonly step = signal<Step | undefined>(undefined);
  /** Undefined while the footer button can be pressed. */
  private readonly progressLabel = signal<ProgressLabel | undefined>(undefined);

  protected readonly error = signal<FieldError | undefined>(undefined);
  protected readonly pincode = signal('');
  protected readonly pincodeKeyboard = computed(() => pincodeKeyboard(this.environment().currencyCode));
  protected readonly notDeliverable = signal(false);
  /** The number is not registered yet, so the user can choose a sign-in method. */
  protected readonly newUser = signal(false);
  protected readonly isTooManyOtp = signal(false);
  protected readonly otpValue = signal('');
  protected readonly resendCountdown = new ResendCountdown();
  protected readonly loginPopupSettings = signal<LoginPopupSettings>({ name: true, email: true, dob: true });
  protected readonly iosDevice = inject(NativeApp).isIos;

  protected readonly close = modalCloser();

  private readonly config = inject(ConfigService);
  protected readonly environment = signal(this.config.environment);

  protected readonly isBusy = computed(() => !!this.progressLabel());
  protected readonly buttonLabel = computed(() => {
    if (this.skipsPincode()) return 'HOME.skip';
    if (this.step() === 'phone' && this.newUser()) return 'HOME.sign_in_with_otp';
    const isRegistration = this.step() === 'identity' && !this.onlyIdentity();
    return this.progressLabel() ?? (isRegistration ? 'HOME.save' : 'HOME.submit');
  });
  /** The pincode is optional, so the footer button skips it unless there is one to check. */
  protected readonly skipsPincode = computed(
    () => this.step() === 'pincode' && (!this.pincode() || this.notDeliverable()),
  );
  protected readonly isFooterDisabled = computed(
    () => this.isBusy() || !(this.skipsPincode() || this.isStepComplete()),
  );
  private readonly isStepComplete = computed(() => {
    switch (this.step()) {
      case 'pincode':
        return !!this.pincode().trim() && !isPincodeTooShort(this.pincode(), this.environment().currencyCode);
      case 'phone':
        return isNationalNumber(this.phoneNo(), this.environment().phoneLength);
      case 'code':
        return this.otpValue().length === CODE_LENGTH;
      case 'identity':
        return !!this.identityForm()?.isComplete();
      case undefined:
        return false;
    }
  });

  private readonly connections = inject(ShopConnections);
  /** The providers that work on this device. */
  protected readonly providers = computed(() =>
    this.environment().socialSigin ? this.connections.signInProviders() : [],
  );

  private readonly adminSettings = inject(AdminSettingsService);
  private readonly auth = inject(AuthService);
  private readonly bus = activePageBus('home-page');
  private readonly deliveries = inject(DeliverySettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly regions = inject(MultiRegionService);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private readonly user = inject(UserService);

  private readonly codeField = viewChild(OneTimeCodeComponent);
  private readonly identityForm = viewChild(IdentityFormComponent);
  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');
  private readonly footerButton = viewChild.required<string, ElementRef<HTMLElement>>('footerButton', {
    read: ElementRef,
  });
  /** Before that, a focused field would open the keyboard while the modal is still sliding in. */
  private readonly hasEntered = signal(false);
  /** Whether to offer the sign-in methods again if the chosen one fails. */
  private hasAlternativeMethods = false;
  private countResendBtnClicked = 0;
  private lastRequest: Topic | undefined;

  constructor() {
    void this.connections.load();
    // Without backdrop dismiss, Ionic ignores the back button and the tabs underneath would handle it.
    handleBackButton(() => this.close());
    effect(() => this.codeField()?.focus());
    afterRenderEffect(() => {
      if (this.step() && this.hasEntered()) void this.focusFirstField();
    });
    afterRenderEffect(() => {
      if (this.otpValue().length < CODE_LENGTH) return;
      const button = this.footerButton().nativeElement;
      // Ionic enables its native button in the next frame.
      requestAnimationFrame(() => button.shadowRoot?.querySelector('button')?.focus());
    });
  }

  ionViewWillEnter(): void {
    this.environment.set(this.config.environment);
    this.initializeSubscriptions();
    if (this.onlyIdentity()) this.step.set('identity');
    else void this.chooseFirstStep();
    void this.readLoginPopupSettings();
  }

  ionViewDidEnter(): void {
    this.hasEntered.set(true);
  }

  private async focusFirstField(): Promise<void> {
    const field = this.form().nativeElement.querySelector('ion-input');
    (await field?.getInputElement())?.focus();
  }

  private initializeSubscriptions(): void {
    this.bus.on('delivery-settings:pincodeDeliverable', () => this.pincodeDeliverable());
    this.bus.on('delivery-settings:pincodeNotDeliverable', () => this.pincodeNotDeliverable());
    this.bus.on('auth:phoneAlreadyInUse', mode => this.phoneAlreadyInUse(mode));
    this.bus.on('auth:newUser', () => this.offerSignInMethods());
    this.bus.on('auth:gotVerificationId', () => this.gotVerificationId());
    this.bus.on('auth:blockUserForTooManyOTP', () => this.blockUserForTooManyOTP());
    this.bus.on('auth:incorrectOTP', message => {
      this.progressLabel.set(undefined);
      this.error.set({ field: 'code', message });
    });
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
    // The home tab caches the settings, but a link may have opened another page first.
    if (!(await this.signInGate.getStorageDeliverySettings()))
      await this.deliveries.deliverySettingsDataInStorage();
    const deliverySettings = await this.signInGate.getStorageDeliverySettings();
    const isPincodeServed = await this.signInGate.getStorageCheckPincode();
    const region = await this.signInGate.getStorageRegion();
    this.step.set(
      isPincodeServed || (deliverySettings && deliversEverywhere(deliverySettings)) || region
        ? 'phone'
        : 'pincode',
    );
  }

  private async readLoginPopupSettings(): Promise<void> {
    const loginPopup = (await this.adminSettings.getSettingsData())?.loginPopup;
    if (loginPopup && Object.keys(loginPopup).length) this.loginPopupSettings.set(loginPopup);
  }

  protected submitStep(): void {
    switch (this.step()) {
      case 'pincode':
        if (this.skipsPincode()) this.showPhoneStep();
        else this.request('HOME.checking', 'delivery-settings:checkPincode', this.pincode());
        break;
      case 'phone':
        if (this.newUser()) this.signInWithOtp();
        else this.request('HOME.verifying', 'auth:checkUserStatus', this.fullPhoneNo);
        break;
      case 'code':
        this.request('HOME.verifying', 'auth:sendotp', this.otpValue());
        break;
      case 'identity':
        this.saveIdentity();
        break;
      case undefined: // the form is still empty
    }
  }

  private saveIdentity(): void {
    const details = this.identityForm()!.validate();
    if (!details) return;
    this.request(
      'HOME.saving',
      'user:updateNameOfNewUser',
      details.userName,
      details.userEmail,
      this.userId(),
      details.phoneNo,
      details.birthday,
      details.userGst,
      details.customInput,
    );
  }

  protected typePincode(field: IonInput): void {
    this.pincode.set(cleanPincode(String(field.value), this.environment().currencyCode));
    field.value = this.pincode();
    this.notDeliverable.set(false);
  }

  private showPhoneStep(): void {
    this.progressLabel.set(undefined);
    this.notDeliverable.set(false);
    this.step.set('phone');
  }

  /** Another number may belong to somebody else. */
  protected resetSignInMethod(): void {
    this.isTooManyOtp.set(false);
    this.newUser.set(false);
    this.hasAlternativeMethods = false;
  }

  private signInWithOtp(): void {
    this.newUser.set(false);
    this.request('HOME.sending_otp', 'auth:login', this.fullPhoneNo);
  }

  protected signInWith(provider: Provider): void {
    this.newUser.set(false);
    // The button stays enabled, so that the user can choose another method meanwhile.
    this.request(undefined, providerSignIn[provider], this.fullPhoneNo);
  }

  /** Allowed once per modal, because every text message costs money. */
  protected resendCode(): void {
    this.resendCountdown.showResendBtn.set(false);
    if (++this.countResendBtnClicked > 1) {
      this.showToast(this.texts.too_many_otp_attempts);
      return;
    }
    this.resendCountdown.start();
    this.request(this.progressLabel(), 'auth:login', this.fullPhoneNo);
  }

  private pincodeDeliverable(): void {
    this.showPhoneStep();
    void this.store.set('checkPincode', true);
  }

  private pincodeNotDeliverable(): void {
    this.progressLabel.set(undefined);
    this.notDeliverable.set(true);
  }

  /** Signs in with the user's original method. Other methods stay available: the account may belong to someone else. */
  private phoneAlreadyInUse(mode: SignInMode = 'otp'): void {
    // An account from the phone app cannot be opened here if its provider does not work in a browser.
    if (mode === 'otp' || !this.providers().includes(mode)) return this.signInWithOtp();
    this.hasAlternativeMethods = true;
    this.request('HOME.signing_in', providerSignIn[mode], this.fullPhoneNo);
  }

  private offerSignInMethods(): void {
    if (!this.providers().length) return this.signInWithOtp();
    this.newUser.set(true);
    this.hasAlternativeMethods = true;
    this.progressLabel.set(undefined);
  }

  private gotVerificationId(): void {
    if (this.step() === 'identity') return; // a resent code that arrived after the sign-in
    this.user.addPhoneNo(this.fullPhoneNo);
    this.progressLabel.set(undefined);
    this.isTooManyOtp.set(false);
    this.step.set('code');
    this.resendCountdown.start();
  }

  private blockUserForTooManyOTP(): void {
    this.isTooManyOtp.set(true);
    this.showStepError(this.texts.too_many_otp_attempts);
  }

  private signInFailed(message: string): void {
    const wasResending = this.step() === 'code' && this.lastRequest === 'auth:login';
    if (wasResending) {
      this.countResendBtnClicked = 0;
      this.resendCountdown.end();
    }
    this.newUser.set(this.step() === 'phone' && this.hasAlternativeMethods);
    this.showStepError(message);
  }

  private showStepError(message: string): void {
    this.progressLabel.set(undefined);
    this.showToast(message);
  }

  private showToast(message: string): void {
    void this.dialogs.presentToast(message, 2000, 'above-footer');
  }

  private userAlreadyExists(uid: string): void {
    this.userId.set(uid);
    void this.store.set('uid', uid);
    this.finishSignIn();
  }

  private userCreatedSuccessfully(uid: string, name: string, email: string, phoneNo: string): void {
    this.userId.set(uid);
    void this.store.set('uid', uid);
    this.progressLabel.set(undefined);
    this.userName.set(name);
    this.userEmail.set(email);
    this.phoneNo.set(phoneNo);
    this.step.set('identity');
    void this.auth.loading?.dismiss();
  }

  private finishSignIn(): void {
    this.bus.publish('chat:getUnreadMsgOfAdmin', this.userId());
    this.bus.publish('best-sellers:getBestSellersForShopCategory');
    if (this.environment().multiRegion) {
      this.regions.regionEvSubscribed = false;
      this.bus.publish('multi-region:getActiveStatus');
    }
    void this.auth.loading?.dismiss();
    void this.close();
  }

  private request<T extends Topic>(label: ProgressLabel | undefined, topic: T, ...args: Topics[T]): void {
    if (this.isBusy() && topic === this.lastRequest) return; // double tap
    this.progressLabel.set(label);
    this.error.set(undefined);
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
