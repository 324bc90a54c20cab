import { Component, inject } from '@angular/core';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';

/** The products that are out of stock. Each opens in the editor, for restocking. */
@Component({
  selector: 'app-dashboard',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page menu heading="DASHBOARD.header_text">
      <app-tab label="DASHBOARD.out_of_stock">
        <app-resource-list
          [list]="products"
          emptyText="DASHBOARD.no_products"
          emptyIcon="checkmark-circle-outline"
        >
          @for (product of products.visible(); track product.id) {
            <app-resource-row
              [name]="product.prodName"
              [image]="product.coverPic"
              [active]="product.status === false ? false : undefined"
              [actions]="[{ label: 'DASHBOARD.edit', run: () => editProduct(product.id) }]"
              (open)="editProduct(product.id)"
            />
          }
        </app-resource-list>
      </app-tab>
    </app-admin-page>
  `,
})
export default class DashboardPage {
  private readonly navigation = inject(NavController);

  protected readonly products = new ResourceList({
    request: limit => ['product:getOutOfStockProducts', limit],
    rows: 'product:publishOutOfStockProducts',
    stop: ['product:removeOutOfStockSub'],
  });

  protected editProduct(productId: string): void {
    void this.navigation.navigateForward('new-product', { state: { productId } });
  }
}
