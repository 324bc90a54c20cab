// Loaded with the first staff screen. Never import this file statically from code that customers load.
import { inject, Injector, Service, type Type } from '@angular/core';
import { RedirectCommand, Router, type ActivatedRouteSnapshot, type GuardResult } from '@angular/router';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { AnalyticsService } from '#app/services/analytics/analytics.service';
import { BannersService } from '#app/services/banners/banners.service';
import { BestSellersService } from '#app/services/best-sellers/best-sellers.service';
import { ChatInbox } from '#app/services/chat/chat-inbox';
import { CouponAdministration } from '#app/services/coupon-codes/coupon-administration';
import { AgentOrders } from '#app/services/delivery/agent-orders';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { HelpService } from '#app/services/help/help.service';
import { LanguageAdministration } from '#app/services/language/language-administration';
import { Broadcasts } from '#app/services/media/broadcasts';
import { PriceRequestAdministration } from '#app/services/price-request/price-request-administration';
import { CategoryAdministration } from '#app/services/product/category-administration';
import { ProductOverviews } from '#app/services/product/product-overviews';
import { ProductPager } from '#app/services/product/product-pager';
import { ProductAdministration } from '#app/services/product/product-administration';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';
import { ServiceAdministration } from '#app/services/services-feature/service-administration';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { DeliveryAgents } from '#app/services/user/delivery-agents';
import { OrderAdministration } from '#app/services/user/order-administration';
import { UserAdministration } from '#app/services/user/user-administration';
import { UserLists } from '#app/services/user/user-lists';
import { UserDetailsService } from '#app/services/user-details/user-details.service';
import { VariantsService } from '#app/services/variants/variants.service';
import { VendorAdministration } from '#app/services/vendor/vendor-administration';
import { WalletAdministration } from '#app/services/wallet/wallet-administration';
import type { BusService } from './services.ts';

/** Services whose topics only staff screens publish. */
export const staffServices: readonly Type<BusService>[] = [
  AgentOrders,
  AnalyticsService,
  BannersService,
  BestSellersService,
  Broadcasts,
  CategoryAdministration,
  ChatInbox,
  CouponAdministration,
  DeliveryAgents,
  OrderAdministration,
  HelpService,
  LanguageAdministration,
  PriceRequestAdministration,
  ProductOverviews,
  ProductPager,
  ProductAdministration,
  ServiceAdministration,
  StaffProductSearch,
  UserAdministration,
  UserDetailsService,
  UserLists,
  VariantsService,
  VendorAdministration,
  WalletAdministration,
];

/** Who may open a screen besides administrators. The backend enforces its own rules on every request. */
export interface StaffAccess {
  /** Managers who hold this permission, or one of these. */
  permission?: ManagerPermission | readonly ManagerPermission[];
  roles?: readonly Role[];
  /** For an editor: the page with the list of its records. Its own address names one, but does not hold it. */
  openedFrom?: string;
}

/** Checks access to a staff screen, and starts the staff services when the first one opens. */
@Service()
export class StaffGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly router = inject(Router);
  private readonly store = inject(LocalStore);
  private started = false;

  async canActivate(access: StaffAccess, route: ActivatedRouteSnapshot): Promise<GuardResult> {
    if (!(await this.isAllowed(access))) return new RedirectCommand(this.router.parseUrl('tabs'));
    if (!this.started)
      for (const service of staffServices) this.injector.get(service).initializeSubscriptions();
    this.started = true;
    if (!access.openedFrom || !this.isCopiedAddress(route)) return true;
    void this.labels
      .intializeSubscriptions()
      .then(() => this.dialogs.presentToast(this.labels.labels.SHARED.open_from_list, 5000));
    return new RedirectCommand(this.router.parseUrl(access.openedFrom));
  }

  /** Whether the app starts with the address of a record, and without the record itself, which a reload keeps. */
  private isCopiedAddress(route: ActivatedRouteSnapshot): boolean {
    const passed = Object.keys((history.state as object | null) ?? {});
    const hasRecord = passed.some(name => name !== 'navigationId' && name !== 'person');
    return !this.router.navigated && route.paramMap.has('of') && !hasRecord;
  }

  private async isAllowed({ permission, roles = [] }: StaffAccess): Promise<boolean> {
    const role = await this.store.get('userRole');
    if (role === 'admin' || (role && roles.includes(role))) return true;
    return !!permission && this.managers.hasPermission(...[permission].flat());
  }
}
