/*
 * Shows staff one user's orders, addresses and wallet, and lets them credit or charge the balance.
 * Entering the page registers the bus handlers and then publishes the requests, and the replies
 * fill signals that the view reads. Replies are broadcast on a shared bus, so the handlers for
 * orders, addresses and profile compare the user id before they accept one. Leaving ends the
 * subscriptions for the profile and the orders, and the next entry starts them again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Address } from '#domain/user/address';
import { isVerifiedNumber, type PhoneVerification } from '#domain/user/verified-phone';
import { activePageBus } from '#app/bus/screen-bus';
import { ADMIN_KIT } from '#app/components/admin/index';
import { OrderCardComponent } from '#app/components/order/order-card/order-card.component';
import { AvatarComponent } from '#app/components/ui/avatar/avatar.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent, type ListEnd } from '#app/components/ui/load-more/load-more.component';
import { WalletBalancesComponent } from '#app/components/wallet/wallet-balances.component';
import { WalletHistoryComponent } from '#app/components/wallet/wallet-history.component';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';
import { ConfigService } from '#app/platform/config/config.service';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { whenKnown } from '#app/platform/signals/server-value';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followShopAsStaff } from '#app/services/order/follow-shop';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { DefaultAgentComponent } from './default-agent.component.ts';

/**
 * Position of the wallet among the tabs, counted from 0. It must change with the order of the tabs
 * in the template.
 */
const WALLET_TAB = 2;

/** One user's orders, addresses, wallet and default delivery agent. */
@Component({
  selector: 'app-admin-allusers-details',
  imports: [
    ADMIN_KIT,
    AvatarComponent,
    DefaultAgentComponent,
    EmptyStateComponent,
    IonButton,
    IonIcon,
    LoadMoreComponent,
    OrderCardComponent,
    PhoneVerificationComponent,
    TranslatePipe,
    WalletBalancesComponent,
    WalletHistoryComponent,
  ],
  templateUrl: './admin-allusers-details.page.html',
  styleUrl: './admin-allusers-details.page.css',
})
export default class AdminAllusersDetailsPage {
  private readonly state = navigationState<'admin-allusers-details'>();

  /**
   * Falls back to the id in the route when there is no navigation state. If neither exists it is
   * empty, and entering the page redirects.
   */
  protected readonly uid = this.state?.uid ?? routeRecordId() ?? '';
  /** The opening page's copy, until the live record arrives. */
  protected readonly user = signal(this.state?.udata);
  /**
   * Starts as loaded if the opening page passed a copy, so that copy shows without a spinner.
   */
  protected readonly profile = signal<'loading' | 'failed' | 'loaded'>(this.user() ? 'loaded' : 'loading');
  protected readonly activeTab = signal(this.state?.activeTabIndex ?? 0);
  protected readonly isWalletShown = computed(() => this.activeTab() === WALLET_TAB);
  /**
   * Unknown until there is a user, which is not the same as 0. The charge button depends on the
   * difference: it is disabled while the balance is unknown.
   */
  protected readonly balance = whenKnown(this.user, ({ wallet }) => wallet?.balance ?? 0);
  /**
   * Undefined means that no reply has come yet, while an empty list means that the user has no
   * orders.
   */
  protected readonly orders = signal<readonly WithId<Order>[] | undefined>(undefined);
  protected readonly ordersEnd = signal<ListEnd>('more');
  protected readonly addresses = signal<readonly Address[] | undefined>(undefined);
  /** False for managers who came here from the chat without permission for users. */
  protected readonly canAdjustWallet = signal(false);
  /** The wallet service holds one transaction list, which another user's page on top of this one replaces. */
  protected readonly isCovered = signal(false);
  protected readonly modals = inject(ModalPages);

  private readonly config = inject(ConfigService);
  private readonly browser = inject(ExternalBrowser);
  private readonly bus = activePageBus('admin-allusers-details-page');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly navigation = inject(NavController);

  constructor() {
    // Read together with the orders. Marks that appear later would move the buttons under the finger.
    followShopAsStaff();
  }

  /**
   * Runs on each entry, not just the first, because leaving cancels the subscriptions.
   */
  async ionViewWillEnter(): Promise<void> {
    const { bus, uid } = this;
    if (!uid) return void this.navigation.navigateRoot('tabs/tabs/admin-allusers');
    // A list is taken whole or not at all: one order of another user rejects it. An empty list
    // passes the check and is stored.
    bus.on('user:publishAllOrdersOfUser', orders => {
      if (orders.every(({ userId }) => userId === uid)) this.orders.set(orders);
    });
    // This event carries no user id, so it cannot be checked against `uid` as the others are.
    bus.on('user:noOrderHistoryOfUser', () => this.orders.set([]));
    bus.on('user:noMoreOrdersOfUser', () => this.ordersEnd.set('nothing'));
    // Lets the end of the list show a failure in place of more orders. `loadMoreOrders` resets it
    // to 'more'.
    bus.onFailure('user:loadMoreOrdersOfUser', () => this.ordersEnd.set('failure'));
    bus.on('user-details:publishUserAddresses', (addresses, owner) => {
      if (owner === uid) this.addresses.set(addresses);
    });
    // Three cases: another user's record is ignored, the right one replaces the copy, and
    // undefined means there is no record. The last still counts as loaded, so the orders are not
    // held back, and a copy from the opening page is kept.
    bus.on('wallet:publishUserWalletDetails', user => {
      if (user && user.id !== uid) return;
      if (user) this.user.set(user);
      this.profile.set('loaded');
    });
    // A failure matters only if there is nothing to show. With a copy at hand the page goes on
    // showing it.
    bus.onFailure('wallet:getUserWalletDetails', () => {
      if (!this.user()) this.profile.set('failed');
    });
    this.isCovered.set(false);
    // Comes after the handlers are registered, so that no reply can be missed.
    this.load();
    // Waits for the permission last, so the check does not delay the data. The buttons that depend
    // on it stay off until it answers.
    this.canAdjustWallet.set(await this.managers.hasPermission('admin-allusers'));
  }

  ionViewWillLeave(): void {
    this.bus.publish('wallet:removeUserWalletDetailsSubs');
    this.bus.publish('user:removeOrdersOfUserSubs', this.uid);
  }

  /**
   * Ionic calls this once the transition has ended, so the history stays in view while the page
   * slides away.
   */
  ionViewDidLeave(): void {
    this.isCovered.set(true);
  }

  /**
   * Serves both the entry and the retry. Only a failed profile goes back to loading, so reloading
   * does not blank out a user who is already shown.
   */
  protected load(): void {
    if (this.profile() === 'failed') this.profile.set('loading');
    this.ordersEnd.set('more');
    this.bus.publish('user:getAllOrdersOfUser', this.uid);
    this.bus.publish('user-details:getUserAddresses', this.uid);
    this.bus.publish('wallet:getUserWalletDetails', this.uid);
  }

  protected loadMoreOrders(): void {
    this.ordersEnd.set('more');
    this.bus.publish('user:loadMoreOrdersOfUser');
  }

  /** An address can have any number. */
  protected verifyNumber({ phoneNo }: Address): PhoneVerification {
    // The default country code is passed along so that the address's number can be compared with
    // the user's.
    const { defaultCountryCode } = this.config.environment;
    const user = this.user();
    // Until the user is known, a number counts as not verified.
    return { isPhoneVerified: !!user && isVerifiedNumber(phoneNo, user, defaultCountryCode) };
  }

  protected callUser(phoneNo: string): void {
    this.browser.open(`tel:${phoneNo}`);
  }

  protected onClickViewDetails({ orderId }: Order): void {
    void this.navigation.navigateForward('order-details', { state: { orderId } });
  }

  protected onClickTrackOrder({ orderId, deliveryAgentId, deliveryLatLng }: Order): void {
    void this.navigation.navigateForward('location-map', {
      state: { orderId, agentId: deliveryAgentId, deliveryLatLng },
    });
  }

  protected addMoney(): Promise<void> {
    return this.showWalletChange(this.modals.open('add-money', { componentProps: { uid: this.uid } }));
  }

  /**
   * Opens no form if the balance is 0 or unknown, as there would be no amount to allow. The modal
   * gets the balance as a plain number, so its upper limit stays the same even if the live record
   * changes while it is open.
   */
  protected chargeUser(): Promise<void> {
    const balance = this.balance();
    return balance
      ? this.showWalletChange(this.modals.open('charge-user', { componentProps: { uid: this.uid, balance } }))
      : this.dialogs.presentAlert(this.labels.labels.ADMIN_ALLUSERS_DETAILS.not_enough_balance);
  }

  /**
   * Takes the promise of an open modal, which yields the confirmation text, or undefined if
   * nothing was confirmed.
   */
  private async showWalletChange(closing: Promise<string | undefined>): Promise<void> {
    const message = await closing;
    // Also after a cancel: a request that timed out may have gone through.
    this.bus.publish('wallet:getWalletTrans', this.uid);
    // The transactions are requested before this wait, so the list can refresh behind the message.
    if (message) await this.dialogs.presentResult(message, 'success');
  }
}
