import { Component, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { ListType } from '../product-card/product-card.component.ts';
import { ProductChunksComponent } from '../product-card/product-chunks.component.ts';

/** A product grid with two columns on phones and more on wider screens. */
@Component({
  selector: 'app-product-grid',
  imports: [ProductChunksComponent],
  template: `
    <app-product-chunks kind="grid" [products]="products()" [listType]="gridType()" />
  `,
})
export class ProductGridComponent {
  /** Products as stored. Each card applies the user's prices, cart and wishlist itself. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly gridType = input<ListType>();
}
