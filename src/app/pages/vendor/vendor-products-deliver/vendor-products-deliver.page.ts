import { Component, inject, resource } from '@angular/core';
import type { Order } from '#domain/order/order';
import { ADMIN_KIT } from '#app/components/admin/index';
import { ProductsToDeliverComponent } from '#app/components/order/products-to-deliver/products-to-deliver.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { isVendorInactive, VendorOrders } from '#app/services/vendor/vendor-orders';

/** The vendor's products in the orders that are not dispatched yet. */
@Component({
  selector: 'app-vendor-products-deliver',
  imports: [ADMIN_KIT, EmptyStateComponent, ProductsToDeliverComponent, TranslatePipe],
  host: { class: 'wide-page' },
  template: `
    <app-admin-page heading="VENDOR_PRODUCTS_DELIVER.header_text" backTo="tabs/tabs/vendor-orders">
      @if (orders.hasValue()) {
        <app-products-to-deliver
          labelSection="VENDOR_PRODUCTS_DELIVER"
          [orders]="orders.value()"
          (orderSelected)="onClickViewDetails($event)"
        />
      } @else if (isVendorInactive(orders.error())) {
        <app-empty-state icon="storefront-outline" [title]="'ADMIN_ORDERS.vendor_inactive' | translate" />
      } @else {
        <app-loading-state [failed]="orders.status() === 'error'" (retry)="orders.reload()" />
      }
    </app-admin-page>
  `,
})
export default class VendorProductsDeliverPage {
  private readonly navigation = inject(NavController);
  private readonly vendorOrders = inject(VendorOrders);
  protected readonly isVendorInactive = isVendorInactive;

  protected readonly orders = resource({
    loader: () => this.vendorOrders.getOrdersForProductsNeedToDeliver(),
  });

  protected onClickViewDetails(orderId: Order['orderId']): void {
    const order = this.orders.value()?.find(order => order.orderId === orderId);
    if (order)
      void this.navigation.navigateForward('vendor-order-details', {
        state: { orderDocId: order.id, order },
      });
  }
}
