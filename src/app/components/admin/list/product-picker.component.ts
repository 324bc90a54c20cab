import { booleanAttribute, Component, inject, input, signal } from '@angular/core';
import { lowestPrice } from '#domain/pricing/summarize-prices';
import type { ProductListItem } from '#domain/product/product-list-item';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import { PagedList } from './paged-list.ts';
import { ResourceListComponent } from './resource-list.component.ts';
import { ResourceRowComponent } from './resource-row.component.ts';

/** Lists the products that match the page's search text, page by page from the server, and lets the user pick them. */
@Component({
  selector: 'app-product-picker',
  imports: [
    CurrencyPipe,
    IonButton,
    ResourceListComponent,
    ResourceRowComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  template: `
    <app-resource-list [list]="products" emptyText="ADMIN_PRODUCTS.no_products" emptyIcon="search">
      @for (product of products.visible(); track product.id) {
        <app-resource-row
          [name]="product.data.prodName"
          [detail]="lowestPrice(product.data) | currency"
          [image]="product.data.coverPic"
          [active]="product.data.status === false ? false : undefined"
          (open)="choose(product)"
        >
          @if (picked().includes(product.id)) {
            <app-status-chip tone="good">
              <span class="sentence-case">{{ pickedLabel() | translate }}</span>
            </app-status-chip>
          } @else {
            <ion-button
              fill="outline"
              size="small"
              [disabled]="pending().includes(product.id)"
              (click)="choose(product)"
            >
              <span class="sentence-case">{{ pickLabel() | translate }}</span>
            </ion-button>
          }
        </app-resource-row>
      }
    </app-resource-list>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ProductPickerComponent {
  readonly search = input('');
  /** The ids of the products that are already chosen. */
  readonly picked = input<readonly string[]>([]);
  /** For one product instead of a list: the chosen one can be picked again, which confirms it. */
  readonly single = input(false, { transform: booleanAttribute });
  /** Called with the chosen search result. Its row ignores taps until a returned promise settles. */
  readonly pick = input.required<(product: ProductListItem) => unknown>();
  readonly pickLabel = input<LabelKey>('SHARED.add');
  readonly pickedLabel = input<LabelKey>('COUPON_CODE_MODAL.added');

  protected readonly lowestPrice = lowestPrice;
  private readonly productSearch = inject(StaffProductSearch);
  protected readonly pending = signal<readonly string[]>([]);
  protected readonly products = new PagedList({
    search: this.search,
    load: async (text, page) => {
      const { products, pages } = await this.productSearch.find(text, page);
      return { rows: products, hasMore: page + 1 < pages };
    },
  });

  protected async choose(product: ProductListItem): Promise<void> {
    const isAdded = !this.single() && this.picked().includes(product.id);
    if (isAdded || this.pending().includes(product.id)) return;
    this.pending.update(ids => [...ids, product.id]);
    try {
      await this.pick()(product);
    } finally {
      this.pending.update(ids => ids.filter(id => id !== product.id));
    }
  }
}
