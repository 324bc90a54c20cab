import { inject, Injectable } from '@angular/core';
import type { Role } from '#domain/user/role';
import { screenBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { SharedService } from '#app/services/shared/shared.service';
import { CurrentUser } from '#app/services/user/current-user';
import { VendorService } from '#app/services/vendor/vendor.service';

/** Milliseconds until the person's id is stored for certain. */
const roleSettled = 500;

/** The shop's owner can switch managers and vendors off; the app then stays closed to them. */
@Injectable()
export class StaffAccess {
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly shared = inject(SharedService);
  private readonly vendors = inject(VendorService);

  constructor() {
    screenBus('shop-categories-page').on('auth:roleOnAuthState', role => this.check(role));
    void this.check(inject(CurrentUser).role); // at a quick start it was told before this page was there
  }

  private async check(role: Role | ''): Promise<void> {
    if (role !== 'manager' && role !== 'vendor') return;
    await new Promise(resolve => setTimeout(resolve, roleSettled));
    const why = await (role === 'manager' ? this.whyNotManager() : this.whyNotVendor());
    if (why) await this.shared.exitAppAlert(why);
  }

  private async whyNotManager(): Promise<string | undefined> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const manager = await this.managers.getManagerData();
    if (!manager.status) return SHARED.some_issue_msg;
    return manager.active ? undefined : SHOP_CATEGORIES.manager_not_allowed;
  }

  private async whyNotVendor(): Promise<string | undefined> {
    const vendor = await this.vendors.getVendorData();
    return !vendor || vendor.active ? undefined : this.labels.labels.SHOP_CATEGORIES.manager_not_allowed;
  }
}
