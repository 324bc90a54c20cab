import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

const codes = 'features/coupons/codes';

/** What follows a change on the screen that asked for it. */
type Success =
  | 'editCouponCodeSuccess'
  | 'deleteCouponCodeSuccess'
  | 'deleteEditCouponCodeSuccess'
  | 'addProductAsNotApplicableSuccess'
  | 'removeNotApplicableProductSuccess'
  | 'updateApplicableStatusSuccess';

/** What administrators do with coupons. */
@Service()
export class CouponAdministration {
  private readonly bus = serviceBus('coupon-codes-service');
  private readonly documents = inject(Documents);
  private list: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('coupon-codes:getAllCouponCodes', () => this.getAllCouponCodes());
    bus.on('coupon-codes:removeSubs', () => this.list?.stop());
    bus.on('auth:signedOut', () => this.list?.stop());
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
    bus.on('coupon-codes:removeNotApplicableProduct', (notApplicableProducts, id) =>
      this.update(id, { notApplicableProducts }, 'removeNotApplicableProductSuccess'),
    );
    bus.on('coupon-codes:updateApplicableStatus', (applicableStatus, id) =>
      this.update(id, { applicableStatus }, 'updateApplicableStatusSuccess'),
    );
  }

  private getAllCouponCodes(): Promise<void> {
    this.list?.stop();
    const list = this.documents.follow<Coupon>(codes, newestFirst('createdAt'), coupons => {
      if (coupons.length) this.bus.publish('coupon-codes:publishAllCouponCodes', coupons);
      else this.bus.publish('coupon-codes:noCouponCodes');
    });
    this.list = list;
    return list.answered;
  }

  /** Shoppers type the name, so a new coupon needs one of its own. */
  private async addNewCouponCode(coupon: Omit<Coupon, 'createdAt'>): Promise<void> {
    const { name } = coupon;
    if ((await this.documents.list(codes, { where: [['name', '==', name]] })).length)
      return this.bus.publish('coupon-codes:couponCodeAlreadyExists', name);
    await this.documents.add(codes, { ...coupon, createdAt: fieldOp.now });
    this.bus.publish('coupon-codes:addNewCouponCodeSuccess');
  }

  private async update(id: string, fields: Record<string, unknown>, success: Success): Promise<void> {
    await this.documents.update(`${codes}/${id}`, fields);
    this.bus.publish(`coupon-codes:${success}`);
  }

  private async delete(id: string, success: Success): Promise<void> {
    await this.documents.delete(`${codes}/${id}`);
    this.bus.publish(`coupon-codes:${success}`);
  }
}
