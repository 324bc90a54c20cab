import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { activeMembership, daysLeft } from '#domain/membership/active-membership';
import type { Membership } from '#domain/membership/membership';
import { createMembershipItem, offeredPlans } from '#domain/membership/membership-item';
import type { MembershipPlan, MembershipSettings } from '#domain/membership/membership-settings';
import { percentOff } from '#domain/pricing/display-prices';
import { activePageBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { HeroComponent } from '#app/components/ui/hero/hero.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ShopDatePipe } from '#app/components/ui/pipes/shop-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { DateLocale } from '#app/platform/labels/date-locale';
import { TimeFormat } from '#app/platform/labels/time-format';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartService } from '#app/services/cart/cart.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** Shows members their membership, and lets other customers put a plan into the cart. */
@Component({
  selector: 'app-membership',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    HeroComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    LoadingStateComponent,
    PageHeaderComponent,
    SafeHtmlPipe,
    ShopDatePipe,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './membership.page.html',
  styleUrl: './membership.page.css',
})
export default class MembershipPage {
  protected readonly isLoading = signal(true);
  /** The terms of the user's running membership. */
  protected readonly membership = signal<Membership['planConfig'] | undefined>(undefined);
  /** The settings, while there is a plan that the user can buy. */
  protected readonly offer = signal<MembershipSettings | undefined>(undefined);
  protected readonly plans = computed(() => offeredPlans(this.offer()));
  protected readonly selectedPlan = linkedSignal(() => this.plans().at(0));
  protected readonly isAdding = signal(false);

  private readonly bus = activePageBus('membership-page');
  private readonly cart = inject(CartService);
  private readonly clock = inject(ServerClock);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly locale = inject(DateLocale).current;
  protected readonly format = inject(TimeFormat);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  ionViewWillEnter(): void {
    this.bus.on('user:publishUserDetails', user => {
      this.membership.set(user && activeMembership(user, this.clock.now()));
      if (this.membership()) this.setOffer();
      else this.bus.publish('membership:getMembershipSettings');
    });
    this.bus.on('membership:membershipSettings', settings => this.setOffer(settings));
    this.load();
  }

  protected load(): void {
    this.bus.publish('user:getUserDetails', 'event');
  }

  protected getDiscount({ price, discountedPrice }: MembershipPlan): number {
    return percentOff(discountedPrice, price);
  }

  protected totalDaysLeft(validTill: string): number {
    return daysLeft(validTill, this.clock.now(), this.timeZone);
  }

  protected async buyPlan(settings: MembershipSettings, plan: MembershipPlan): Promise<void> {
    if (this.isAdding()) return;
    this.isAdding.set(true);
    const isAdded = await this.errors.guard('membership-page:buyPlan', () =>
      this.replacePlanInCart(createMembershipItem(settings, plan, this.locale())),
    );
    this.isAdding.set(false);
    if (isAdded === undefined) await this.dialogs.presentFailure();
    else if (isAdded) await this.cartAlert();
  }

  /**
   * Returns false if the user is staff, or chose to keep a cart that cannot take the plan, and undefined if the cart
   * cannot be loaded.
   */
  private async replacePlanInCart(item: CartItem): Promise<boolean | undefined> {
    if (!(await this.signInGate.checkCartAvailability())) return false;
    // The cart can hold a plan from another device, or from an attempt whose response was lost.
    if (!(await this.cart.ensureLoaded())) return undefined;
    const plans = this.cart.products()!.filter(({ orderType }) => orderType === 'membership');
    if (!plans.length) return (await this.cart.addProductToCart(item)) !== undefined;
    await this.cart.replaceCartProducts(
      plans.map(({ id }) => id),
      item,
    );
    return true;
  }

  private async cartAlert(): Promise<void> {
    const { membership_added_to_cart, reselect_plan, go_to_cart } = this.labels.labels.MEMBERSHIP;
    const { role } = await this.dialogs.presentDialog({
      tone: 'success',
      message: membership_added_to_cart,
      buttons: [
        { text: reselect_plan, role: 'cancel' },
        { text: go_to_cart, role: 'cart' },
      ],
    });
    if (role === 'cart') await this.navigation.navigateForward('user-cart');
  }

  private setOffer(settings?: MembershipSettings): void {
    this.offer.set(offeredPlans(settings).length ? settings : undefined);
    this.isLoading.set(false);
  }
}
