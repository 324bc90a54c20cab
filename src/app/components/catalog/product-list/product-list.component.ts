import { Component, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { ListType } from '../product-card/product-card.component.ts';
import { ProductChunksComponent } from '../product-card/product-chunks.component.ts';

/** A single-column product list with the image beside the text. */
@Component({
  selector: 'app-product-list',
  imports: [ProductChunksComponent],
  template: `
    <app-product-chunks kind="list" [products]="products()" [listType]="listType()" />
  `,
})
export class ProductListComponent {
  /** Products as stored. Each card applies the user's prices, cart and wishlist itself. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly listType = input<ListType>();
}
