import { inject, Service } from '@angular/core';
import type { Role } from '#domain/user/role';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignedInHandler } from '../auth/signed-in-handler.ts';
import { Dialogs } from '../dialogs/dialogs.ts';
import { ManagerAccess } from '../shared/manager-access.ts';
import { CurrentUser } from './current-user.ts';

/**
 * Updates the open app when the user's role or rights change, or when staff approve them or withdraw the approval, make them a
 * retailer, or show them prices.
 */
@Service()
export class UserAccess {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly currentUser = inject(CurrentUser);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly signedIn = inject(SignedInHandler);
  private readonly store = inject(LocalStore);
  private subscriptions: readonly LiveSubscription[] = [];

  initializeSubscriptions(): void {
    this.bus.on('auth:roleOnAuthState', role => this.watchUser(role));
    this.bus.on('auth:signedOut', () => this.stopWatching());
  }

  private watchUser(role: Role): void {
    this.stopWatching();
    const { uid } = this.currentUser;
    if (!uid) return;
    const { documents } = this;
    this.subscriptions = [
      documents.watchOne(`users/${uid}`, user => {
        this.currentUser.record.set(user);
        void this.applyAccess(uid, role, user);
      }),
      ...this.watchRights(uid, role),
    ];
  }

  private stopWatching(): void {
    for (const subscription of this.subscriptions) subscription.stop();
  }

  private watchRights(uid: string, role: Role): LiveSubscription[] {
    let held: readonly string[] | undefined;
    const apply = async (rights: readonly string[], isDeletedVendor = false) => {
      const hasLost = held?.some(right => !rights.includes(right));
      const wasLockedOut = held?.length === 0;
      held = rights;
      if (role === 'manager') {
        await this.managers.getManagerData(); // stores them for the side menu
        this.bus.publish('user:permissionsUpdated');
      }
      // The open screens may need the lost right. The server has emptied their lists, which does not tell why.
      if (hasLost || (wasLockedOut && rights.length)) await this.restart(uid);
      // The home page explains a deactivation, but not a missing record, because a new vendor has none yet.
      if (hasLost && isDeletedVendor)
        await this.dialogs.presentResult(this.labels.labels.SHOP_CATEGORIES.manager_not_allowed, 'warning');
    };
    const { documents } = this;
    if (role === 'manager')
      return [
        documents.watchOne(
          `features/managers/managersList/${uid}`,
          manager => void apply(manager?.active ? ['active', ...manager.permissions] : []),
        ),
      ];
    if (role === 'vendor')
      return [
        documents.watchOne(
          `features/multiVendor/vendors/${uid}`,
          vendor => void apply(vendor?.active ? ['active'] : [], !vendor),
        ),
      ];
    return [];
  }

  private async applyAccess(uid: string, role: Role, user: User | undefined): Promise<void> {
    const hasNewRole = user?.role && user.role !== role;
    const hasNewApproval = role === 'user' && user && (await this.hasNewApproval(user));
    await (hasNewRole || hasNewApproval ? this.restart(uid) : this.cachePricingAccess(user));
  }

  /** Whether staff have approved the customer or withdrawn the approval. Nothing is stored yet while they register. */
  private async hasNewApproval({ accessByAdmin = false }: User): Promise<boolean> {
    if (!this.config.environment.appAccessOnApproval) return false;
    const stored = await this.store.get('accessByAdmin');
    return stored !== undefined && stored !== accessByAdmin;
  }

  /** Leaves the screens of the previous role, and sets the app up as at a start. That also renews the subscription. */
  private restart(uid: string): Promise<void> {
    this.stopWatching();
    return this.errors.guard('user-service:restart', async () => {
      await this.modalPages.closeAll();
      await this.navigation.navigateRoot('tabs');
      if (this.currentUser.uid !== uid) return; // signed out in the meantime
      this.signedIn.routeFromLoginPage = false;
      await this.signedIn.handle(uid);
    });
  }

  private async cachePricingAccess({ subRole, showPrices = false }: Partial<User> = {}): Promise<void> {
    const { priceForRetail, priceReqFeature } = this.config.environment;
    if (!priceForRetail && !priceReqFeature) return;
    await Promise.all([
      this.store.set('showPrices', showPrices),
      subRole ? this.store.set('userSubRole', subRole) : this.store.remove('userSubRole'),
    ]);
    this.bus.publish('user:pricingAccessUpdated');
  }
}
