import { Component, DestroyRef, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { Bus } from '#app/bus/bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** All coupon codes, newest first. */
@Component({
  selector: 'app-coupon-codes',
  imports: [ADMIN_KIT, CurrencyPipe, TranslatePipe],
  template: `
    <app-admin-page
      heading="COUPON_CODES.header_text"
      backTo="all-settings"
      addLabel="SHARED.add_new"
      (add)="edit()"
    >
      <app-resource-list [list]="coupons" emptyText="COUPON_CODES.no_coupon_codes" emptyIcon="ticket-outline">
        @for (coupon of coupons.visible(); track coupon.id) {
          <app-resource-row
            [name]="coupon.name"
            [detail]="('COUPON_CODES.qty' | translate) + ': ' + (coupon.usage ?? 0) + '/' + (coupon.qty ?? 0)"
            [actions]="[
              { label: 'SHARED.edit', run: () => edit(coupon) },
              { label: 'SHARED.delete', run: () => delete(coupon), destructive: true },
            ]"
            (open)="edit(coupon)"
          >
            <b class="amount">
              {{ coupon.type === 'flat' ? (coupon.amount | currency) : coupon.amount + '%' }}
            </b>
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class CouponCodesPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = inject(Bus);
  private readonly navigation = inject(NavController);

  protected readonly coupons = new ResourceList({
    request: ['coupon-codes:getAllCouponCodes'],
    rows: 'coupon-codes:publishAllCouponCodes',
    empty: 'coupon-codes:noCouponCodes',
  });

  constructor() {
    // The live query outlasts the visit, because the editor on top of this page follows it too.
    inject(DestroyRef).onDestroy(() => this.bus.publish('coupon-codes:removeSubs'));
  }

  protected edit(editCodeData?: WithId<Coupon>): void {
    void this.navigation.navigateForward('add-coupon-codes', { state: { editCodeData } });
  }

  protected delete({ id }: WithId<Coupon>): void {
    void this.actions.delete({
      confirm: 'COUPON_CODES.delete_coupon_sure_alert_msg',
      run: () => this.actions.send('coupon-codes:deleteCouponCode', id),
      done: 'COUPON_CODES.coupon_code_deleted_successfully',
    });
  }
}
