import { inject, Service } from '@angular/core';
import type { Role } from '#domain/user/role';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import {
  ActionSheetController,
  type ActionSheetOptions,
  AlertController,
  type AlertOptions,
  LoadingController,
  type LoadingOptions,
  NavController,
  ToastController,
} from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { presentOverlay } from '#app/platform/navigation/present-overlay';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';

/** Only shoppers buy; everybody else is told why not. */
const cannotBuy = {
  admin: 'admin_not_place_order_msg',
  deliveryAgent: 'delivery_agent_not_place_order',
  manager: 'manager_not_place_order',
  vendor: 'vendor_not_place_order',
} as const satisfies Record<Exclude<Role, 'user'>, string>;

const isStaff = (role: Role | undefined): role is keyof typeof cannotBuy => !!role && role in cannotBuy;

type AlertAnswer = Awaited<ReturnType<HTMLIonAlertElement['onDidDismiss']>>;

/** Milliseconds after which a sign-in has brought the person's record onto the phone. */
const signInSettled = 2000;

/** What any screen may ask of the app: who is signed in, may they do this, tell them that. */
@Service()
export class SharedService {
  /** Whose link opened the app; a new shopper is credited to them. */
  readonly referrer = { userId: '' };
  sharedLinkRouted = false;
  isPromoPopupViewed = false;
  /** The shopper's region has been compared with those that the shop still serves. */
  regionEvSubscribed = false;
  /** Of the last presentLoading. */
  loading: HTMLIonLoadingElement | undefined;
  private loadingShown: Promise<void> | undefined;
  /** Texts of what is about to appear. */
  private readonly opening = new Set<string>();
  private isSignInOpen = false;
  private signInClosed: Promise<unknown> | undefined;

  private readonly actionSheets = inject(ActionSheetController);
  private readonly alerts = inject(AlertController);
  private readonly app = inject(NativeApp);
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly loadings = inject(LoadingController);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);
  private readonly toasts = inject(ToastController);

  getStorageUid = () => this.store.get('uid');
  getStorageRole = () => this.store.get('userRole');
  getStorageDeliverySettings = () => this.store.get('deliverySettings');
  getStorageCheckPincode = () => this.store.get('checkPincode');
  getStorageRegion = () => this.store.get('region');

  async openLoginModal(): Promise<void> {
    if (this.isSignInOpen) return; // a second tap
    this.isSignInOpen = true;
    const modal = await this.createSignIn('openLoginModal');
    this.signInClosed = modal?.onDidDismiss().then(() => {
      this.isSignInOpen = false;
      if (this.config.environment.appAccessOnApproval) void this.checkAccessAfterSignIn();
    });
    if (modal) await modal.present();
    else this.isSignInOpen = false;
  }

  /** For somebody who is signed in, but whose record lacks a name or a phone number. */
  async openLoginModalForIdentity(
    userId: string,
    userName: string,
    userEmail: string,
    phoneNo: string,
    birthday: string,
  ): Promise<void> {
    await this.signInClosed; // two at a time would close each other
    const modal = await this.createSignIn('openLoginModalForIdentity', {
      showIdentity: true,
      showSignin: false,
      showPincode: false,
      showVerifyOtp: false,
      showPhoneNo: false,
      onlyIdentity: true,
      btnTxt: 'Save',
      userId,
      userName,
      userEmail,
      phoneNo,
      birthday,
    });
    await modal?.present();
  }

  /** True for shoppers. Staff read `message`, and guests may sign in. */
  async checkLoginStatus(message: string): Promise<boolean> {
    if (!(await this.getStorageUid())) await this.openLoginModal();
    else if (isStaff(await this.getStorageRole())) await this.presentAlert(message);
    else return true;
    return false;
  }

  /** True when the person may buy a product; `inactiveByVendor` comes from the product. */
  async checkCartAvailability(inactiveByVendor = false): Promise<boolean> {
    const { SHARED } = this.labels.labels;
    const role = await this.getStorageRole();
    if (inactiveByVendor) await this.presentAlert(SHARED.vendor_product_inactive);
    else if (!(await this.getStorageUid())) await this.openLoginModal();
    else if (isStaff(role)) await this.presentAlert(SHARED[cannotBuy[role]]);
    else return true;
    return false;
  }

  /** Where the shop approves its customers one by one, everybody else stops here. */
  async checkForAppAccesss(): Promise<void> {
    if (!(await this.getStorageUid())) await this.loginForAppAccessAlert();
    else if (!(await this.store.get('accessByAdmin'))) await this.accessNotAllowedAlert();
  }

  async loginForAppAccessAlert(): Promise<void> {
    const { login, login_to_continue } = this.labels.labels.SHARED;
    const signIn = { text: login, handler: () => void this.openLoginModal() };
    await this.showAlert({ message: login_to_continue, backdropDismiss: false, buttons: [signIn] });
  }

  accessNotAllowedAlert(): Promise<void> {
    return this.exitAppAlert(this.labels.labels.SHARED.access_not_allowed_msg);
  }

  /** The only way on is out, so the alert stays where an app cannot close itself. */
  async exitAppAlert(message: string): Promise<void> {
    const leave = () => {
      void this.app.exit();
      return false;
    };
    const buttons = [{ text: this.labels.labels.SHARED.exit_app, handler: leave }];
    await this.showAlert({ message, backdropDismiss: false, buttons });
  }

  /** OK leads to `route` as the new root, a tap beside the alert does not. */
  async presentAlert(message: string, route?: string): Promise<void> {
    const goOn = () => {
      if (route) void this.navigation.navigateRoot(route);
    };
    await this.showAlert({ message, buttons: [{ text: this.labels.labels.SHARED.ok, handler: goOn }] });
  }

  /** False also when the question is left without an answer. */
  async presentAlertConfirm(message: string): Promise<boolean> {
    const { no, yes } = this.labels.labels.SHARED;
    const buttons = [
      { text: no, role: 'cancel', cssClass: 'secondary' },
      { text: yes, role: 'confirm' },
    ];
    return (await this.presentDialog({ message, buttons })).role === 'confirm';
  }

  /** An alert with buttons or fields of its own. Answers when it is closed: by which button, and what was typed. */
  async presentDialog(options: AlertOptions): Promise<AlertAnswer> {
    const alert = await this.showAlert(options);
    return alert ? alert.onDidDismiss() : {};
  }

  async presentActionSheet(options: ActionSheetOptions): Promise<void> {
    await this.showOnce(`${options.header}`, () => this.actionSheets.create(options));
  }

  presentLoading(duration = 5000, message = this.labels.labels.SHARED.please_wait): Promise<void> {
    this.loadingShown = this.replaceLoading({ duration, message });
    return this.loadingShown;
  }

  /** Ends what presentLoading began. */
  async dismissLoading(): Promise<void> {
    await this.loadingShown; // what is still to come cannot be closed
    await this.loading?.dismiss();
  }

  /** Ends what presentLoading began, and says how it went. */
  async presentResult(message: string): Promise<void> {
    await this.dismissLoading();
    await this.presentAlert(message);
  }

  presentFailure(): Promise<void> {
    return this.presentResult(this.labels.labels.SHARED.some_issue_msg);
  }

  async presentToast(message: string, duration = 2000, cssClass = ''): Promise<void> {
    const toast = await this.toasts.create({ message, duration, cssClass });
    await toast.present();
  }

  private showAlert(options: AlertOptions): Promise<HTMLIonAlertElement | undefined> {
    return this.showOnce(`${options.header}: ${options.message}`, () => this.alerts.create(options));
  }

  /** However many taps led here, each after waiting for something. */
  private async showOnce<Overlay extends { present(): Promise<void> }>(
    text: string,
    create: () => Promise<Overlay>,
  ): Promise<Overlay | undefined> {
    if (this.opening.has(text)) return undefined;
    this.opening.add(text);
    try {
      return await presentOverlay(create());
    } finally {
      this.opening.delete(text);
    }
  }

  private async replaceLoading(options: LoadingOptions): Promise<void> {
    // Nobody could close the earlier one any more, and some callers allow theirs days.
    const creating = this.dismissLoading().then(() => this.loadings.create(options));
    this.loading = await presentOverlay(creating);
  }

  private createSignIn(askedBy: string, componentProps?: Record<string, unknown>) {
    return this.errors.guard(`shared-service:${askedBy}`, () =>
      this.modalPages.create('home', {
        cssClass: ['login-modal', 'auto-height'],
        showBackdrop: true,
        backdropDismiss: false,
        componentProps,
      }),
    );
  }

  private async checkAccessAfterSignIn(): Promise<void> {
    await this.presentLoading();
    setTimeout(async () => {
      await this.dismissLoading();
      await this.checkForAppAccesss();
    }, signInSettled);
  }
}
