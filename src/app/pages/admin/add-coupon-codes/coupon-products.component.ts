/*
 * Shows which products a stored coupon applies to and lets an admin change that. The status and
 * the product list are local copies derived from the `coupon` input. A change goes into the local
 * copy first, then to the backend, and the copy is set back to the coupon's value if the request
 * is reported as failed. Adding products is left to a modal, which gets the current copies.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Coupon, CouponProduct } from '#domain/coupon/coupon';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import type { ListState } from '#app/components/admin/list/list-state';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonRadio, IonRadioGroup } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/**
 * The stored status is optional, and the code below reads a missing one as 'all'.
 */
type Status = NonNullable<Coupon['applicableStatus']>;

/** The products that a stored coupon covers. Changes are stored at once, and rolled back if that fails. */
@Component({
  selector: 'app-coupon-products',
  imports: [ADMIN_KIT, IonButton, IonIcon, IonRadio, IonRadioGroup, TranslatePipe],
  templateUrl: './coupon-products.component.html',
  styles: `
    ion-radio {
      display: flex;
      min-block-size: var(--touch-target);
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-m);
      margin-block-end: var(--space-m);
    }
    h2 {
      margin: 0;
      font-size: var(--text-m);
      font-weight: 700;
    }
    ion-button {
      flex: none;
    }
    p {
      margin: 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
  `,
})
export class CouponProductsComponent {
  readonly coupon = input.required<WithId<Coupon>>();
  /** Products cannot be added to a flat discount. */
  readonly isFlat = input(false);

  protected readonly statuses = [
    { value: 'all', label: 'ADD_COUPON_CODES.all' },
    { value: 'applicable', label: 'ADD_COUPON_CODES.applicable' },
    { value: 'notApplicable', label: 'ADD_COUPON_CODES.not_applicable' },
  ] as const;
  /**
   * Writable, but computed again when `coupon` changes, so a newer coupon replaces a local choice.
   */
  protected readonly status = linkedSignal(() => this.coupon().applicableStatus ?? 'all');
  protected readonly products = linkedSignal(() => this.storedProducts());
  /**
   * The products come with the coupon in one piece, so there is nothing to load. `all` and
   * `visible` are the same signal, which means that no filter applies.
   */
  protected readonly list: ListState = {
    all: this.products,
    visible: this.products,
    end: () => 'nothing',
    load: () => {},
    loadMore: () => {},
  };

  private readonly actions = inject(AdminActions);
  private readonly modals = inject(ModalPages);

  /**
   * Sets the new status before the request, so the choice shows without waiting for the reply.
   */
  protected async applicableStatusToggle(status: Status): Promise<void> {
    this.status.set(status);
    const isSaved = await this.actions.send('coupon-codes:updateApplicableStatus', status, this.coupon().id);
    // Falls back to the coupon as it is now, not to the value before the click, since the input
    // may have changed during the request.
    if (!this.actions.report(isSaved, 'ADD_COUPON_CODES.status_changed'))
      this.status.set(this.coupon().applicableStatus ?? 'all');
  }

  protected async removeNotApplicableProduct(removed: CouponProduct): Promise<void> {
    // Matches by id rather than by object, so an equal product from a newer copy of the coupon is
    // removed as well.
    this.products.update(products => products.filter(({ id }) => id !== removed.id));
    const isSaved = await this.actions.send(
      'coupon-codes:removeNotApplicableProduct',
      removed,
      this.coupon().id,
    );
    if (!this.actions.report(isSaved, 'ADD_COUPON_CODES.product_removed_successfully'))
      this.products.set(this.storedProducts());
  }

  /** The added products arrive with the next update of `coupon`. */
  protected openCouponCodeModal(): void {
    // The modal gets the values of this moment, not the signals, so it does not follow later
    // changes here.
    void this.modals.open('coupon-code-modal', {
      componentProps: {
        codeId: this.coupon().id,
        alreadyAddedProducts: this.products(),
        applicableStatus: this.status(),
      },
    });
  }

  /**
   * A coupon without a product list counts as one with an empty list.
   */
  private storedProducts(): readonly CouponProduct[] {
    return this.coupon().notApplicableProducts ?? [];
  }
}
