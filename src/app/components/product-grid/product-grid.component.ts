import { Component, inject, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '../../services/shared/shared-products.ts';
import { type ListType, ProductCardComponent } from '../product-card/product-card.component.ts';

/** Products side by side: two in a row on a phone, more on wider screens. */
@Component({
  selector: 'app-product-grid',
  imports: [ProductCardComponent],
  template: `
    @if (shared.showsPrices() !== undefined) {
      @for (item of products(); track item.id) {
        <app-product-card kind="grid" [item]="item" [listType]="gridType()" />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--space-m);
    }
    @media (width >= 576px) {
      :host {
        grid-template-columns: repeat(3, minmax(0, 1fr));
      }
    }
    @media (width >= 992px) {
      :host {
        grid-template-columns: repeat(4, minmax(0, 1fr));
      }
    }
  `,
})
export class ProductGridComponent {
  /** As the shop has them: the cards find out by themselves what belongs to the person. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly gridType = input<ListType>();

  protected readonly shared = inject(SharedProducts);
}
