import { inject, Service } from '@angular/core';
import type { Role } from '#domain/user/role';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '../auth/sign-in-gate.ts';
import { SignedInHandler } from '../auth/signed-in-handler.ts';
import { CurrentUser } from './current-user.ts';

/** Updates the open app when staff change the user's role, approve them, make them a retailer, or show them prices. */
@Service()
export class UserAccess {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly signedIn = inject(SignedInHandler);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    this.bus.on('auth:roleOnAuthState', role => this.watchUser(role));
    this.bus.on('auth:signedOut', () => this.subscription?.stop());
  }

  private watchUser(role: Role = 'user'): void {
    this.subscription?.stop();
    const { uid } = this.currentUser;
    if (!uid) return;
    this.subscription = this.documents.watchOne(
      `users/${uid}`,
      user => void this.applyAccess(uid, role, user),
    );
  }

  private async applyAccess(uid: string, role: Role, user: User | undefined): Promise<void> {
    const hasNewRole = user?.role && user.role !== role;
    const isNewlyApproved = user?.accessByAdmin && (await this.signInGate.needsApproval());
    await (hasNewRole || isNewlyApproved ? this.restart(uid) : this.cachePricingAccess(user));
  }

  /** Leaves the screens of the previous role, and sets the app up as at a start. That also renews the subscription. */
  private restart(uid: string): Promise<void> {
    this.subscription?.stop();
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
