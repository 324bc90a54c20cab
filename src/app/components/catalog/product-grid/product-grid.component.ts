import { Component, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { ListType } from '../product-card/product-card.component.ts';
import { ProductChunksComponent } from '../product-card/product-chunks.component.ts';

/** Products side by side: two in a row on a phone, more on wider screens. */
@Component({
  selector: 'app-product-grid',
  imports: [ProductChunksComponent],
  template: `
    <app-product-shelves kind="grid" [products]="products()" [listType]="gridType()" />
  `,
})
export class ProductGridComponent {
  /** As the shop has them: the cards find out by themselves what belongs to the person. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly gridType = input<ListType>();
}
