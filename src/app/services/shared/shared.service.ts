import { inject, Service } from '@angular/core';
import type { Role } from '#domain/user/role';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import {
  ActionSheetController,
  type ActionSheetOptions,
  AlertController,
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
import { type DialogOptions, type DialogTone, toAlertOptions } from './dialog-options.ts';

/** Only customers can buy. The label that explains this to each staff role. */
const CANNOT_BUY_LABELS = {
  admin: 'admin_not_place_order_msg',
  deliveryAgent: 'delivery_agent_not_place_order',
  manager: 'manager_not_place_order',
  vendor: 'vendor_not_place_order',
} as const satisfies Record<Exclude<Role, 'user'>, string>;

const isStaff = (role: Role | undefined): role is keyof typeof CANNOT_BUY_LABELS =>
  !!role && role in CANNOT_BUY_LABELS;

type AlertResult = Awaited<ReturnType<HTMLIonAlertElement['onDidDismiss']>>;

/** Time for a sign-in to cache the user document on the device. */
const SIGN_IN_DELAY_MS = 2000;

/** Services for every screen: sign-in and access checks, alerts, toasts and loading indicators. */
@Service()
export class SharedService {
  /** The user whose referral link opened the app. They are credited for a new registration. */
  readonly referrer = { userId: '' };
  sharedLinkRouted = false;
  isPromoPopupViewed = false;
  /** True once the customer's region has been validated against the active regions. */
  regionEvSubscribed = false;
  /** The indicator opened by the last `presentLoading` call. */
  loading: HTMLIonLoadingElement | undefined;
  private loadingShown: Promise<void> | undefined;
  /** Keys of the overlays that are being opened. */
  private readonly pendingOverlays = new Set<string>();
  isSignInOpen = false;
  private signInClosed: Promise<unknown> | undefined;

  private readonly actionSheets = inject(ActionSheetController);
  private readonly alerts = inject(AlertController);
  private readonly app = inject(NativeApp);
  private readonly config = inject(ConfigService);
  private readonly connectivity = inject(Connectivity);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly loadingController = inject(LoadingController);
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
    const modal = await this.createSignInModal('openLoginModal');
    this.signInClosed = modal?.onDidDismiss().then(() => {
      this.isSignInOpen = false;
      if (this.config.environment.appAccessOnApproval) void this.checkAccessAfterSignIn();
    });
    if (modal) await modal.present();
    else this.isSignInOpen = false;
  }

  /** Asks a signed-in user for a missing name or phone number. */
  async openLoginModalForIdentity(
    userId: string,
    userName: string,
    userEmail: string,
    phoneNo: string,
    birthday: string,
  ): Promise<void> {
    await this.signInClosed; // two open modals would dismiss each other
    const modal = await this.createSignInModal('openLoginModalForIdentity', {
      onlyIdentity: true,
      userId,
      userName,
      userEmail,
      phoneNo,
      birthday,
    });
    await modal?.present();
  }

  /** Returns true for customers. Shows `message` to staff, and the sign-in modal to guests. */
  async checkLoginStatus(message: string): Promise<boolean> {
    if (!(await this.getStorageUid())) await this.openLoginModal();
    else if (isStaff(await this.getStorageRole())) await this.presentAlert(message);
    else return true;
    return false;
  }

  /** Returns whether the user can buy a product. `inactiveByVendor` is the product's field. */
  async checkCartAvailability(inactiveByVendor = false): Promise<boolean> {
    const { SHARED } = this.labels.labels;
    const role = await this.getStorageRole();
    if (inactiveByVendor) await this.presentAlert(SHARED.vendor_product_inactive);
    else if (!(await this.getStorageUid())) await this.openLoginModal();
    else if (isStaff(role)) await this.presentAlert(SHARED[CANNOT_BUY_LABELS[role]]);
    else return true;
    return false;
  }

  /** Blocks guests and unapproved customers, in shops where app access requires approval. */
  async checkForAppAccesss(): Promise<void> {
    if (!(await this.getStorageUid())) return this.loginForAppAccessAlert();
    // Staff need no approval. The value is missing until the user has loaded, and an approved one must not be blocked.
    const isDenied = (await this.store.get('accessByAdmin')) === false;
    if (isDenied && !isStaff(await this.getStorageRole())) await this.accessNotAllowedAlert();
  }

  async loginForAppAccessAlert(): Promise<void> {
    const { login, login_to_continue } = this.labels.labels.SHARED;
    const signIn = { text: login, handler: () => void this.openLoginModal() };
    await this.showAlert({ message: login_to_continue, backdropDismiss: false, buttons: [signIn] });
  }

  accessNotAllowedAlert(): Promise<void> {
    return this.exitAppAlert(this.labels.labels.SHARED.access_not_allowed_msg);
  }

  /** Shows an alert whose only action exits the app. It stays open on platforms where an app cannot exit. */
  async exitAppAlert(message: string): Promise<void> {
    const exit = () => {
      void this.app.exit();
      return false;
    };
    const buttons = [{ text: this.labels.labels.SHARED.exit_app, handler: exit }];
    await this.showAlert({ message, backdropDismiss: false, buttons });
  }

  /** OK navigates to `route` as the new root; a tap on the backdrop does not. */
  async presentAlert(message: string, route?: string, tone?: DialogTone): Promise<void> {
    const navigate = () => {
      if (route) void this.navigation.navigateRoot(route);
    };
    await this.showAlert({
      message,
      tone,
      buttons: [{ text: this.labels.labels.SHARED.ok, handler: navigate }],
    });
  }

  /** Returns true if the user confirms; false if they decline or dismiss the alert. */
  async presentAlertConfirm(message: string): Promise<boolean> {
    const { no, yes } = this.labels.labels.SHARED;
    const buttons = [
      { text: no, role: 'cancel', cssClass: 'secondary' },
      { text: yes, role: 'confirm' },
    ];
    return (await this.presentDialog({ message, buttons })).role === 'confirm';
  }

  /** Shows an alert with custom buttons or inputs. Resolves on dismissal with the button role and input values. */
  async presentDialog(options: DialogOptions): Promise<AlertResult> {
    const alert = await this.showAlert(options);
    return alert ? alert.onDidDismiss() : {};
  }

  async presentActionSheet(options: ActionSheetOptions): Promise<void> {
    await this.showOnce(options.header ?? '', () => this.actionSheets.create(options));
  }

  presentLoading(duration = 5000, message = this.labels.labels.SHARED.please_wait): Promise<void> {
    this.loadingShown = this.replaceLoading({ duration, message });
    return this.loadingShown;
  }

  /** Dismisses the indicator opened by `presentLoading`. */
  async dismissLoading(): Promise<void> {
    await this.loadingShown; // an indicator cannot be dismissed while it is opening
    await this.loading?.dismiss();
  }

  /** Dismisses the loading indicator and shows `message`. */
  async presentResult(message: string, tone?: DialogTone): Promise<void> {
    await this.dismissLoading();
    await this.presentAlert(message, undefined, tone);
  }

  /** Like `presentResult`, but resolves once the user has closed the dialog, so that the screen can close too. */
  async presentFinalResult(message: string, tone: DialogTone): Promise<void> {
    await this.dismissLoading();
    const buttons = [this.labels.labels.SHARED.ok];
    await this.presentDialog({ message, tone, backdropDismiss: false, buttons });
  }

  /** Dismisses the loading indicator and confirms a plain success with a toast. */
  async presentSuccess(message: string): Promise<void> {
    await this.dismissLoading();
    await this.presentToast(message, 2000, 'above-footer');
  }

  presentFailure(): Promise<void> {
    const { offline, some_issue_msg } = this.labels.labels.SHARED;
    return this.presentResult(this.connectivity.isOffline() ? offline : some_issue_msg, 'failure');
  }

  async presentToast(message: string, duration = 2000, cssClass = ''): Promise<void> {
    const toast = await this.toasts.create({ message, duration, cssClass });
    await toast.present();
  }

  private showAlert(options: DialogOptions): Promise<HTMLIonAlertElement | undefined> {
    return this.showOnce(JSON.stringify([options.header, options.message]), () =>
      this.alerts.create(toAlertOptions(options)),
    );
  }

  /** Opens one overlay per key: repeated taps can each get here after an asynchronous step. */
  private async showOnce<Overlay extends { present(): Promise<void> }>(
    key: string,
    create: () => Promise<Overlay>,
  ): Promise<Overlay | undefined> {
    if (this.pendingOverlays.has(key)) return undefined;
    this.pendingOverlays.add(key);
    try {
      return await presentOverlay(create());
    } finally {
      this.pendingOverlays.delete(key);
    }
  }

  private async replaceLoading(options: LoadingOptions): Promise<void> {
    // Dismiss the previous indicator: its reference is about to be lost, and some callers set a duration of days.
    const creating = this.dismissLoading().then(() => this.loadingController.create(options));
    this.loading = await presentOverlay(creating);
  }

  private createSignInModal(caller: string, componentProps?: Record<string, unknown>) {
    return this.errors.guard(`shared-service:${caller}`, () =>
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
    await new Promise(resolve => setTimeout(resolve, SIGN_IN_DELAY_MS));
    await this.dismissLoading();
    await this.checkForAppAccesss();
  }
}
