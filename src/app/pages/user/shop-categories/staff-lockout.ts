import { inject, Injectable } from '@angular/core';
import type { Role } from '#domain/user/role';
import { screenBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { CurrentUser } from '#app/services/user/current-user';
import { VendorService } from '#app/services/vendor/vendor.service';

/** The delay between learning the role and checking whether the account is active. */
const ROLE_CHECK_DELAY_MS = 500;

/** Locks deactivated managers and vendors out of the app. */
@Injectable()
export class StaffLockout {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly vendors = inject(VendorService);

  constructor() {
    screenBus('shop-categories-page').on('auth:roleOnAuthState', role => this.check(role));
    void this.check(inject(CurrentUser).role); // on a fast start the role is published before this page exists
  }

  private async check(role: Role | ''): Promise<void> {
    if (role !== 'manager' && role !== 'vendor') return;
    await new Promise(resolve => setTimeout(resolve, ROLE_CHECK_DELAY_MS));
    const message = await (role === 'manager'
      ? this.getManagerDenialMessage()
      : this.getVendorDenialMessage());
    if (message) return this.dialogs.exitAppAlert(message);
    // Rights can return while an earlier check opens its alert, which the user cannot close.
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    await this.dialogs.closeExitAlerts(SHARED.some_issue_msg, SHOP_CATEGORIES.manager_not_allowed);
  }

  private async getManagerDenialMessage(): Promise<string | undefined> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const manager = await this.managers.getManagerData();
    if (!manager.status) return SHARED.some_issue_msg;
    return manager.active ? undefined : SHOP_CATEGORIES.manager_not_allowed;
  }

  private async getVendorDenialMessage(): Promise<string | undefined> {
    const vendor = await this.vendors.getVendorData();
    return !vendor || vendor.active ? undefined : this.labels.labels.SHOP_CATEGORIES.manager_not_allowed;
  }
}
