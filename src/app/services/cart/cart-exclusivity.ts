import { inject, Service } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { canShareCart } from '#domain/cart/vendor-exclusivity';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '../dialogs/dialogs.ts';
import { VendorService } from '../vendor/vendor.service.ts';

/** Enforces that an exclusive vendor's products do not share a cart with other vendors' products. */
@Service()
export class CartExclusivity {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly vendors = inject(VendorService);

  /** Returns whether the item can be added. On a conflict, asks the user and empties the cart if they agree. */
  async confirmAdd(
    item: CartItem,
    cartItems: readonly CartItem[],
    resetCart: () => Promise<boolean>,
  ): Promise<boolean> {
    const isFromOneVendor = cartItems.every(({ vendorId }) => vendorId === item.vendorId);
    if (isFromOneVendor || canShareCart(item, cartItems, await this.vendors.getExclusiveVendors()))
      return true;
    if (!(await this.replaceCartAlert())) return false;

    await this.dialogs.presentLoading();
    const isEmpty = await resetCart();
    await this.dialogs.dismissLoading();
    const { oops, some_issue_msg, ok } = this.labels.labels.SHARED;
    if (!isEmpty)
      await this.dialogs.presentDialog({ subHeader: oops, message: some_issue_msg, buttons: [ok] });
    return isEmpty;
  }

  private replaceCartAlert(): Promise<boolean> {
    const { replace_alert_header: subHeader, replace_alert_msg, no, yes } = this.labels.labels.CART_SERVICE;
    return this.dialogs.presentAlertConfirm(replace_alert_msg, { subHeader, cancel: no, confirm: yes });
  }
}
