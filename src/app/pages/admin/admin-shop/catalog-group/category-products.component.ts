/*
 * Shows the products held by the object it receives, with the lowest price of each, and opens a
 * product for editing when its row is chosen. The parent owns the list, so another category means
 * another input, not another request from here. A row is marked as inactive only if the product's
 * status is exactly false; without a status it gets no mark.
 */
import { Component, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { lowestPrice } from '#domain/pricing/summarize-prices';
import type { Product } from '#domain/product/product';
import { ADMIN_KIT } from '#app/components/admin/index';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { NavController } from '#app/platform/ionic';
import type { CategoryProducts } from './category-products.ts';

/** The products of a category or subcategory, in the order in which customers see them. */
@Component({
  selector: 'app-category-products',
  imports: [ADMIN_KIT, CurrencyPipe],
  template: `
    @let list = products().list();
    <app-resource-list [list]="list" emptyText="CATEGORIES.no_products" emptyIcon="basket-outline">
      @for (product of list.visible(); track product.id) {
        <app-resource-row
          [name]="product.prodName"
          [detail]="lowestPrice(product) | currency"
          [image]="product.coverPic"
          [active]="product.status === false ? false : undefined"
          (open)="editProduct(product)"
        />
      }
    </app-resource-list>
  `,
})
export class CategoryProductsComponent {
  readonly products = input.required<CategoryProducts>();

  /**
   * A template can only call members of its class, so the imported function needs a field.
   */
  protected readonly lowestPrice = lowestPrice;
  private readonly navigation = inject(NavController);

  protected editProduct(product: WithId<Product>): void {
    // The flag tells the product page that the user came from the categories. The product goes
    // along whole, with its id beside it.
    const state = { product, productId: product.id, routeFromCategories: true };
    void this.navigation.navigateForward('new-product', { state });
  }
}
