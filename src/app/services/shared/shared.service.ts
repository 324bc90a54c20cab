import { inject, Service } from '@angular/core';
import {
  AlertController,
  type AlertOptions,
  LoadingController,
  NavController,
  ToastController,
} from '@ionic/angular';
import type { Role } from '#domain/user/role';
import { ConfigService } from '../../platform/config/config.service.ts';
import { PhoneApp } from '../../platform/device/phone-app.ts';
import { Position } from '../../platform/device/position.ts';
import { LabelService } from '../../platform/labels/label.service.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { ModalPages } from '../../platform/navigation/modal-pages.ts';
import { withoutTaps } from '../../platform/navigation/without-taps.ts';
import { Store } from '../../platform/store/store.ts';

/** Only shoppers buy; everybody else is told why not. */
const cannotBuy = {
  admin: 'admin_not_place_order_msg',
  deliveryAgent: 'delivery_agent_not_place_order',
  manager: 'manager_not_place_order',
  vendor: 'vendor_not_place_order',
} as const satisfies Record<Exclude<Role, 'user'>, string>;

const isStaff = (role: Role | undefined): role is keyof typeof cannotBuy => !!role && role in cannotBuy;

/** With a plain check, whether the permission is held; else how asking for it went. */
type GpsAnswer = boolean | 'success' | 'failure';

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
  /** Of the last presentLoading; dismiss it there. */
  loading: HTMLIonLoadingElement | undefined;
  private isSignInOpen = false;
  private signInClosed: Promise<unknown> | undefined;

  private readonly alerts = inject(AlertController);
  private readonly app = inject(PhoneApp);
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly loadings = inject(LoadingController);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly position = inject(Position);
  private readonly store = inject(Store);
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

  loginForAppAccessAlert(): Promise<void> {
    const { login, login_to_continue } = this.labels.labels.SHARED;
    const signIn = { text: login, handler: () => void this.openLoginModal() };
    return this.alert({ message: login_to_continue, backdropDismiss: false, buttons: [signIn] });
  }

  accessNotAllowedAlert(): Promise<void> {
    return this.exitAppAlert(this.labels.labels.SHARED.access_not_allowed_msg);
  }

  /** The only way on is out, so the alert stays where an app cannot close itself. */
  exitAppAlert(message: string): Promise<void> {
    const leave = () => {
      void this.app.exit();
      return false;
    };
    const buttons = [{ text: this.labels.labels.SHARED.exit_app, handler: leave }];
    return this.alert({ message, backdropDismiss: false, buttons });
  }

  /** OK leads to `route` as the new root, a tap beside the alert does not. */
  presentAlert(message: string, route?: string): Promise<void> {
    const goOn = () => {
      if (route) void this.navigation.navigateRoot(route);
    };
    return this.alert({ message, buttons: [{ text: this.labels.labels.SHARED.ok, handler: goOn }] });
  }

  /** False also when the question is left without an answer. */
  async presentAlertConfirm(message: string): Promise<boolean> {
    const { no, yes } = this.labels.labels.SHARED;
    const alert = await this.alerts.create({
      message,
      buttons: [
        { text: no, role: 'cancel', cssClass: 'secondary' },
        { text: yes, role: 'confirm' },
      ],
    });
    await alert.present();
    return (await alert.onDidDismiss()).role === 'confirm';
  }

  async presentLoading(duration = 5000, message = this.labels.labels.SHARED.please_wait): Promise<void> {
    // Nobody could close the earlier one any more, and some callers allow theirs days.
    void this.loading?.dismiss();
    await withoutTaps(async () => {
      this.loading = await this.loadings.create({ message, duration });
      await this.loading.present();
    });
  }

  async presentToast(message: string, duration = 2000, cssClass = ''): Promise<void> {
    const toast = await this.toasts.create({ message, duration, cssClass });
    await toast.present();
  }

  /** "success" when the app may read the position. */
  async gps(): Promise<'success' | 'failure'> {
    if (!this.app.isAndroid) return 'success';
    return (await this.checkGPSPermission({ requestPermission: false })) === true ? 'success' : 'failure';
  }

  /** Only asks the person when `requestPermission` is set. */
  async checkGPSPermission({ requestPermission }: { requestPermission: boolean }): Promise<GpsAnswer> {
    try {
      const isAllowed = await this.position.isAllowed();
      if (!requestPermission) return isAllowed;
      return await (isAllowed ? this.askToTurnOnGPS() : this.requestGPSPermission());
    } catch {
      return 'failure';
    }
  }

  async requestGPSPermission(): Promise<GpsAnswer> {
    try {
      await this.position.askPermission();
    } catch {
      return 'failure';
    }
    return this.askToTurnOnGPS();
  }

  async askToTurnOnGPS(): Promise<GpsAnswer> {
    return this.position.read().then(
      () => 'success',
      () => 'failure',
    );
  }

  private async alert(options: AlertOptions): Promise<void> {
    const alert = await this.alerts.create(options);
    await alert.present();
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
    setTimeout(() => {
      void this.loading?.dismiss();
      void this.checkForAppAccesss();
    }, signInSettled);
  }
}
