import { Component, inject, signal } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';

/** Modal that adds products to the best sellers. The page behind it shares its live list, and stops it. */
@Component({
  selector: 'app-best-sellers-modal',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page
      modal
      heading="ADMIN_BEST_SELLERS.header_text"
      searchLabel="BEST_SELLERS_MODAL.search_for_products"
      [(search)]="search"
    >
      <app-product-picker
        pickLabel="BEST_SELLERS_MODAL.add"
        [search]="search()"
        [picked]="addedIds()"
        [pick]="product => addProductAsBestSeller(product)"
      />
    </app-admin-page>
  `,
})
export default class BestSellersModalPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('best-sellers-modal-page');

  protected readonly search = signal('');
  protected readonly addedIds = signal<readonly string[]>([]);

  constructor() {
    this.bus.on('best-sellers:publishBestSellers', entries => this.addedIds.set(entries.map(({ id }) => id)));
    this.bus.on('best-sellers:noBestSellers', () => this.addedIds.set([]));
    this.bus.publish('best-sellers:getBestSellers');
  }

  protected async addProductAsBestSeller(product: ProductListItem): Promise<void> {
    const { succeeded, error } = await this.bus.request('best-sellers:addBestSellerProduct', product);
    const isFull = error?.code === 'conflict';
    this.actions.report(
      succeeded,
      'BEST_SELLERS_MODAL.product_saved_as_best_seller',
      isFull ? 'BEST_SELLERS_MODAL.Already_10_products_in_best_sellers' : undefined,
    );
  }
}
