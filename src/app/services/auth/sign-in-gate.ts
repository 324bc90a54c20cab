import { inject, Service } from '@angular/core';
import { isOrderable } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import { withOrderType } from '#domain/settings/shop-offer';
import type { Role } from '#domain/user/role';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { PageInputs } from '#app/platform/navigation/page-inputs';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { CurrentUser } from '../user/current-user.ts';

/** Only customers can buy. The label that explains this to each staff role. */
const CANNOT_BUY_LABELS = {
  admin: 'admin_not_place_order_msg',
  deliveryAgent: 'delivery_agent_not_place_order',
  manager: 'manager_not_place_order',
  vendor: 'vendor_not_place_order',
} as const satisfies Record<Exclude<Role, 'user'>, string>;

const isStaff = (role: Role | undefined): role is keyof typeof CANNOT_BUY_LABELS =>
  !!role && role in CANNOT_BUY_LABELS;

/** Time for a sign-in to cache the user document on the device. */
const SIGN_IN_DELAY_MS = 2000;

/** Lets only those users go on who may: asks guests to sign in, and tells others why they cannot. */
@Service()
export class SignInGate {
  isSignInOpen = false;
  private signInClosed: Promise<unknown> | undefined;

  private readonly bus = inject(Bus);
  private readonly config = inject(ConfigService);
  private readonly currentUser = inject(CurrentUser);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly store = inject(LocalStore);

  getStorageUid = () => this.store.get('uid');
  getStorageRole = () => this.store.get('userRole');
  getStorageDeliverySettings = () => this.store.get('deliverySettings');
  getStorageCheckPincode = () => this.store.get('checkPincode');
  getStorageRegion = () => this.store.get('region');

  /**
   * Asks a guest to sign in. Resolves to whether the user is signed in now and has access, so that the tap that led here
   * can go on. After a double tap only the first one does.
   */
  async signIn(): Promise<boolean> {
    if (!(await this.getStorageUid())) {
      if (this.isSignInOpen) return false;
      await this.openLoginModal();
      await this.signInClosed;
      if (!(await this.getStorageUid()) || !(await this.waitForRole())) return false;
    }
    if (!(await this.needsApproval())) return true;
    await this.accessNotAllowedAlert();
    return false;
  }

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

  /** Waits until the role of a new sign-in is known. Resolves to false if the sign-in fails. */
  private async waitForRole(): Promise<boolean> {
    if (!this.currentUser.role)
      await new Promise<void>(resolve => {
        const listeners = (['auth:roleOnAuthState', 'auth:signedOut'] as const).map(topic =>
          this.bus.on(topic, () => {
            for (const stopListening of listeners) stopListening();
            resolve();
          }),
        );
      });
    return !!this.currentUser.role;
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

  /** Returns true for customers, and for guests who sign in as one. Shows `message` to staff. */
  async checkLoginStatus(message: string): Promise<boolean> {
    if (!(await this.signIn())) return false;
    if (!isStaff(await this.getStorageRole())) return true;
    await this.dialogs.presentAlert(message);
    return false;
  }

  /** Returns whether the user can buy, and the product if given. Guests can sign in. */
  async checkCartAvailability(product?: Product): Promise<boolean> {
    const { SHARED } = this.labels.labels;
    const isOffered = !product || isOrderable(withOrderType(product, this.config.environment));
    if (!isOffered) await this.dialogs.presentAlert(SHARED.vendor_product_inactive);
    if (!isOffered || !(await this.signIn())) return false;
    const role = await this.getStorageRole();
    if (!isStaff(role)) return true;
    await this.dialogs.presentAlert(SHARED[CANNOT_BUY_LABELS[role]]);
    return false;
  }

  /** Blocks guests and unapproved customers, in shops where app access requires approval. Unblocks those approved since. */
  async checkForAppAccesss(): Promise<void> {
    if (this.isSignInOpen) return; // checked again when it closes
    if (!(await this.getStorageUid())) await this.loginForAppAccessAlert();
    else if (await this.needsApproval()) await this.accessNotAllowedAlert();
    else await this.dialogs.closeExitAlerts(this.labels.labels.SHARED.access_not_allowed_msg);
  }

  /** Whether the user is a customer whom the shop has not approved yet, as far as this device knows. */
  private async needsApproval(): Promise<boolean> {
    if (!this.config.environment.appAccessOnApproval || !(await this.isMarkedUnapproved())) return false;
    // The stored value may be older than the approval. It is updated before the role is known.
    return (await this.waitForRole()) && this.isMarkedUnapproved();
  }

  /** Staff need no approval. */
  private async isMarkedUnapproved(): Promise<boolean> {
    return (await this.store.get('accessByAdmin')) === false && !isStaff(await this.getStorageRole());
  }

  async loginForAppAccessAlert(): Promise<void> {
    const { login, login_to_continue } = this.labels.labels.SHARED;
    const signIn = { text: login, handler: () => void this.openLoginModal() };
    await this.dialogs.presentDialog({
      message: login_to_continue,
      backdropDismiss: false,
      buttons: [signIn],
    });
  }

  accessNotAllowedAlert(): Promise<void> {
    return this.dialogs.exitAppAlert(this.labels.labels.SHARED.access_not_allowed_msg);
  }

  private createSignInModal(caller: string, componentProps?: PageInputs<'home'>) {
    return this.errors.guard(`shared-service:${caller}`, () =>
      this.modalPages.create('home', {
        cssClass: ['login-modal', 'auto-height'],
        backdropDismiss: false,
        componentProps,
      }),
    );
  }

  private async checkAccessAfterSignIn(): Promise<void> {
    await this.dialogs.presentLoading();
    await new Promise(resolve => setTimeout(resolve, SIGN_IN_DELAY_MS));
    await this.dialogs.dismissLoading();
    await this.checkForAppAccesss();
  }
}
