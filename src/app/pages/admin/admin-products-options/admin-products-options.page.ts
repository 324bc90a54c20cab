import { Component, inject } from '@angular/core';
import type { Product } from '#domain/product/product';
import { stockOf } from '#domain/product/stock';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** The options of one product. The product list creates them, as copies of the product. */
@Component({
  selector: 'app-admin-products-options',
  imports: [ADMIN_KIT, StatusChipComponent, TranslatePipe],
  template: `
    <app-admin-page heading="ADMIN_PRODUCT_OPTIONS.header_text" backTo="admin-products">
      <p>{{ 'ADMIN_PRODUCT_OPTIONS.options_usage_text' | translate }}</p>
      <app-resource-list
        [list]="options"
        emptyText="ADMIN_PRODUCT_OPTIONS.no_options"
        emptyIcon="cube-outline"
      >
        @for (option of options.visible(); track option.id) {
          <app-resource-row
            [name]="option.prodName"
            [detail]="option.color?.name ?? ''"
            [image]="option.coverPic"
            [active]="option.status === false ? false : undefined"
            [actions]="[
              { label: 'SHARED.edit', run: () => editProductOption(option.id) },
              { label: 'SHARED.delete', run: () => deleteProductOption(option.id), destructive: true },
            ]"
            (open)="editProductOption(option.id)"
          >
            @if (checkPdtOutOfStock(option)) {
              <app-status-chip badge tone="warn">
                {{ 'ADMIN_PRODUCT_OPTIONS.out_of_stock' | translate }}
              </app-status-chip>
            }
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
  styles: `
    p {
      margin-block: 0 var(--page-margin);
      color: var(--color-text-secondary);
    }
  `,
})
export default class AdminProductsOptionsPage {
  private readonly actions = inject(AdminActions);
  private readonly navigation = inject(NavController);
  private readonly productId = navigationState<'admin-products-options'>()?.pid ?? '';

  protected readonly options = new ResourceList({
    request: ['product-options:getAllProductOptions', this.productId],
    rows: 'product-options:publishAllProductOptions',
  });

  constructor() {
    // Opened by URL, without a product.
    if (!this.productId) void this.navigation.navigateBack('admin-products');
  }

  /** Unlike `isSoldOut`, one empty entry is enough, and backorders make no difference. */
  protected checkPdtOutOfStock(product: Product): boolean {
    const { isPriceList, priceList } = product;
    return isPriceList
      ? !!priceList?.some(entry => stockOf(product, entry) === '0')
      : stockOf(product) === '0';
  }

  protected editProductOption(optionId: string): void {
    const state = { optionId, productId: this.productId, isOptionProduct: true, routeFromOptions: true };
    void this.navigation.navigateForward('new-product', { state });
  }

  protected deleteProductOption(optionId: string): void {
    void this.actions.delete({
      run: () => this.actions.send('product-options:deleteProductOption', optionId, this.productId),
      done: 'NEW_PRODUCT.option_deleted_successfully',
    });
  }
}
