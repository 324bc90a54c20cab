import { Component, computed, input } from '@angular/core';
import { goodsToDeliver } from '#domain/order/goods-to-deliver';
import type { Order } from '#domain/order/order';
import { findOrderObstacles, type OrderObstacles } from '#domain/order/order-obstacles';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { followShopAsStaff } from '#app/services/order/follow-shop';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import { timeLabels } from './time-labels.ts';

const supplyLabels: Record<NonNullable<OrderObstacles['supply']>, LabelKey> = {
  vendor: 'ADMIN_ORDERS.cancelled_by_vendor',
  vendorInactive: 'ADMIN_ORDERS.vendor_inactive',
  sold: 'ADMIN_PRODUCTS.out_of_stock',
  withdrawn: 'SHARED.not_available',
  deleted: 'SHARED.not_available',
};

/** Marks for staff of what stands in the way of an order. */
@Component({
  selector: 'app-order-obstacles',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @for (label of labels(); track label) {
      <app-status-chip tone="bad">{{ label | translate }}</app-status-chip>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    app-status-chip {
      white-space: normal;
    }
  `,
})
export class OrderObstaclesComponent {
  readonly order = input.required<Order>();

  private readonly shop = followShopAsStaff();
  protected readonly labels = computed((): readonly LabelKey[] => {
    const order = this.order();
    const { supply, time, money } = findOrderObstacles(order, this.shop.nowFor(order));
    const keepsGoods = money === 'unpaid' && goodsToDeliver(order, 'shop').length > 0;
    return [
      ...(supply ? [supplyLabels[supply]] : []),
      ...(time ? [timeLabels[time]] : []),
      ...(keepsGoods ? (['ADMIN_ORDERS.unpaid_items_reserved'] as const) : []),
    ];
  });
}
