import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { Coupon, CouponProduct } from '#domain/coupon/coupon';
import type { ProductListItem } from '#domain/product/product-list-item';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** Modal that adds products to a coupon's list. Each one is stored at once. */
@Component({
  selector: 'app-coupon-code-modal',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page
      modal
      heading="ADD_COUPON_CODES.products"
      searchLabel="COUPON_CODE_MODAL.search_for_products"
      doneLabel="SHARED.done"
      [(search)]="search"
      (done)="close()"
    >
      <app-product-picker
        pickLabel="COUPON_CODE_MODAL.add"
        [search]="search()"
        [picked]="ids()"
        [pick]="product => add(product)"
      />
    </app-admin-page>
  `,
})
export default class CouponCodeModalPage {
  readonly codeId = input('');
  readonly alreadyAddedProducts = input<readonly CouponProduct[]>([]);
  readonly applicableStatus = input<Coupon['applicableStatus']>();

  protected readonly close = modalCloser();
  protected readonly search = signal('');
  private readonly products = linkedSignal(this.alreadyAddedProducts);
  protected readonly ids = computed(() => this.products().map(({ id }) => id));

  private readonly actions = inject(AdminActions);

  protected async add({ id, data: { prodName, coverPic } }: ProductListItem): Promise<void> {
    const product = { id, data: { prodName, ...(coverPic && { coverPic }) } };
    const isAdded = await this.actions.send('coupon-codes:addProductAsNotApplicable', product, this.codeId());
    if (isAdded) this.products.update(products => [...products, product]);
    this.actions.report(
      isAdded,
      this.applicableStatus() === 'notApplicable'
        ? 'COUPON_CODE_MODAL.coupon_code_will_not_be_applied_on_this_product'
        : 'COUPON_CODE_MODAL.coupon_code_will_be_applied_on_this_product',
    );
  }
}
