import { Component, computed, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { lowestPrice } from '#domain/pricing/summarize-prices';
import { isOnSale } from '#domain/product/listing';
import { MAX_COPIES, type Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { stockOf } from '#domain/product/stock';
import { isSearchable } from '#domain/search/search-text';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, AdminPageComponent, PagedList } from '#app/components/admin/index';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { IonButton, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';
import { ProductPages } from './product-pages.ts';

/** All products, or a vendor's own: page by page, or as the results of a search. */
@Component({
  selector: 'app-admin-products',
  imports: [ADMIN_KIT, CurrencyPipe, IonButton, LocalNumberPipe, StatusChipComponent, TranslatePipe],
  templateUrl: './admin-products.page.html',
  styles: `
    .total {
      margin: 0 var(--space-xs) var(--space-s);
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    .options {
      padding-inline: var(--space-xs);
      color: var(--brand-strong);
      font-size: var(--text-s);
      font-weight: 700;
    }
    nav {
      display: flex;
      align-items: center;
      justify-content: space-between;
      margin-block-start: var(--page-margin);
      font-weight: 600;
    }
  `,
})
export default class AdminProductsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-products-page');
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly productSearch = inject(StaffProductSearch);
  private readonly signInGate = inject(SignInGate);
  private readonly labels = inject(LabelService);
  private readonly frame = viewChild(AdminPageComponent);

  protected readonly searchProduct = signal('');
  protected readonly totalProducts = signal<number | null>(null);
  protected readonly pages = new ProductPages();
  protected readonly isOnSale = isOnSale;
  protected readonly lowestPrice = lowestPrice;
  private readonly results = new PagedList({
    search: () => (isSearchable(this.searchProduct()) ? this.searchProduct() : ''),
    load: async (text, page) => {
      if (!text) return { rows: [], hasMore: false };
      const { products, pages } = await this.productSearch.find(text, page);
      return { rows: products, hasMore: page + 1 < pages };
    },
  });
  protected readonly list = computed(() => (this.results.searchedText() ? this.results : this.pages));

  constructor() {
    effect(() => {
      if (this.list() === this.pages) untracked(() => this.pages.load());
    });
    effect(() => {
      this.pages.index();
      this.results.searchedText();
      untracked(() => this.frame()?.scrollToTop());
    });
    this.bus.on('product:publishAnalyticsProductsCount', count => this.totalProducts.set(count));
    void this.signInGate.getStorageRole().then(role => {
      if (role !== 'vendor') this.bus.publish('product:getAnalyticsProductsCount');
    });
  }

  /** Search results are not live, and a product may have been edited. */
  ionViewWillEnter(): void {
    this.results.load();
  }

  /** With a price list, one sold-out entry is enough. */
  protected checkPdtOutOfStock(product: Product): boolean {
    const { stopWhenNoQty, isPriceList, priceList } = product;
    const stocks = isPriceList ? priceList?.map(entry => stockOf(product, entry)) : [stockOf(product)];
    return !!stopWhenNoQty && !!stocks?.includes('0');
  }

  protected editProduct(product?: ProductListItem): void {
    void this.navigation.navigateForward('new-product', { state: product && { productId: product.id } });
  }

  protected viewProductOptions({ id }: ProductListItem): void {
    void this.navigation.navigateForward('admin-products-options', { state: { pid: id } });
  }

  protected async deleteProduct({ id, data }: ProductListItem): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'ADMIN_PRODUCTS.delete_product_alert_msg',
      name: data.prodName,
      run: () => this.actions.send('product:deleteProduct', id),
      done: 'PRODUCT_SERVICE.product_deleted_successfully',
      failed: 'PRODUCT_SERVICE.product_not_deleted_successfully',
    });
    if (deleted) this.results.load();
  }

  protected async addProductOptions(product: ProductListItem): Promise<void> {
    const copies = await this.askForCopies();
    if (!copies) return;
    await this.dialogs.presentLoading();
    const added = await this.actions.send('product:makeProductCopies', copies, product);
    await this.dialogs.dismissLoading();
    this.actions.report(added, 'ADMIN_PRODUCTS.options_added_msg', 'ADMIN_PRODUCTS.options_adding_error_msg');
    if (added) this.results.load();
  }

  /** Resolves to undefined if the user cancels or enters an invalid number. */
  private async askForCopies(): Promise<number | undefined> {
    const { role, data } = await this.dialogs.presentDialog({
      header: this.labels.get('ADMIN_PRODUCTS.add_options'),
      message: this.labels.get('ADMIN_PRODUCTS.add_options_text_msg'),
      inputs: [
        {
          name: 'copies',
          type: 'number',
          placeholder: this.labels.get('ADMIN_PRODUCTS.enter_options_count'),
        },
      ],
      buttons: [
        { text: this.labels.get('SHARED.cancel'), role: 'cancel' },
        { text: this.labels.get('ADMIN_PRODUCTS.add'), role: 'confirm' },
      ],
    });
    if (role !== 'confirm') return undefined;
    const copies = Math.trunc(Number((data as { values: { copies: string } }).values.copies));
    if (copies >= 1 && copies <= MAX_COPIES) return copies;
    const problem =
      copies > MAX_COPIES ? 'ADMIN_PRODUCTS.max_copies_allowed_msg' : 'ADMIN_PRODUCTS.enter_valid_number';
    await this.dialogs.presentToast(this.labels.get(problem), 3000, 'above-footer');
    return undefined;
  }
}
