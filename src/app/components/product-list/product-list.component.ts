import { Component, inject, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '../../services/shared/shared-products.ts';
import { type ListType, ProductCardComponent } from '../product-card/product-card.component.ts';

/** Products one below the other, each with its picture at the side. */
@Component({
  selector: 'app-product-list',
  imports: [ProductCardComponent],
  template: `
    @if (shared.showsPrices() !== undefined) {
      @for (item of products(); track item.id) {
        <app-product-card kind="list" [item]="item" [listType]="listType()" />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-m);
    }
  `,
})
export class ProductListComponent {
  /** As the shop has them: the cards find out by themselves what belongs to the person. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly listType = input<ListType>();

  protected readonly shared = inject(SharedProducts);
}
