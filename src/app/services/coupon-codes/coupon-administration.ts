import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

const COUPONS_PATH = 'features/coupons/codes';

/** The topic published after a successful write, for the screen that requested it. */
type SuccessTopic =
  | 'editCouponCodeSuccess'
  | 'deleteCouponCodeSuccess'
  | 'deleteEditCouponCodeSuccess'
  | 'addProductAsNotApplicableSuccess'
  | 'removeNotApplicableProductSuccess'
  | 'updateApplicableStatusSuccess';

/** Coupon management for admins. */
@Service()
export class CouponAdministration {
  private readonly bus = serviceBus('coupon-codes-service');
  private readonly documents = inject(Documents);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('coupon-codes:getAllCouponCodes', () => this.getAllCouponCodes());
    bus.on('coupon-codes:removeSubs', () => this.subscription?.stop());
    bus.on('auth:signedOut', () => this.subscription?.stop());
    bus.on('coupon-codes:addNewCouponCode', coupon => this.addNewCouponCode(coupon));
    bus.on('coupon-codes:editCouponCode', (id, fields) => this.update(id, fields, 'editCouponCodeSuccess'));
    bus.on('coupon-codes:deleteCouponCode', id => this.delete(id, 'deleteCouponCodeSuccess'));
    bus.on('coupon-codes:deleteEditCouponCode', id => this.delete(id, 'deleteEditCouponCodeSuccess'));
    bus.on('coupon-codes:addProductAsNotApplicable', (product, id) =>
      this.update(
        id,
        { notApplicableProducts: fieldOp.arrayUnion(product) },
        'addProductAsNotApplicableSuccess',
      ),
    );
    bus.on('coupon-codes:removeNotApplicableProduct', (product, id) =>
      this.update(
        id,
        { notApplicableProducts: fieldOp.editRows(['id'], [[product, null]]) },
        'removeNotApplicableProductSuccess',
      ),
    );
    bus.on('coupon-codes:updateApplicableStatus', (applicableStatus, id) =>
      this.update(id, { applicableStatus }, 'updateApplicableStatusSuccess'),
    );
  }

  private getAllCouponCodes(): Promise<void> {
    this.subscription?.stop();
    const subscription = this.documents.watchWithFirstResult(
      COUPONS_PATH,
      newestFirst('createdAt'),
      coupons => {
        if (coupons.length) this.bus.publish('coupon-codes:publishAllCouponCodes', coupons);
        else this.bus.publish('coupon-codes:noCouponCodes');
      },
    );
    this.subscription = subscription;
    return subscription.firstResult;
  }

  /** The name is the code that customers type, so it must be unique. */
  private async addNewCouponCode({
    id = this.documents.newId(),
    ...coupon
  }: Topics['coupon-codes:addNewCouponCode'][0]): Promise<void> {
    const { name } = coupon;
    const namesakes = await this.documents.list(COUPONS_PATH, { where: [['name', '==', name]] });
    if (namesakes.some(other => other.id !== id)) {
      this.bus.publish('coupon-codes:couponCodeAlreadyExists', name);
      throw new ApiError('conflict');
    }
    await this.documents.set(`${COUPONS_PATH}/${id}`, { ...coupon, createdAt: fieldOp.now });
    this.bus.publish('coupon-codes:addNewCouponCodeSuccess');
  }

  private async update(id: string, fields: Record<string, unknown>, success: SuccessTopic): Promise<void> {
    await this.documents.update(`${COUPONS_PATH}/${id}`, fields);
    this.bus.publish(`coupon-codes:${success}`);
  }

  private async delete(id: string, success: SuccessTopic): Promise<void> {
    await this.documents.delete(`${COUPONS_PATH}/${id}`);
    this.bus.publish(`coupon-codes:${success}`);
  }
}
