import { Component, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { ListType } from '../product-card/product-card.component.ts';
import { ProductChunksComponent } from '../product-card/product-chunks.component.ts';

/** Products one below the other, each with its picture at the side. */
@Component({
  selector: 'app-product-list',
  imports: [ProductChunksComponent],
  template: `
    <app-product-shelves kind="list" [products]="products()" [listType]="listType()" />
  `,
})
export class ProductListComponent {
  /** As the shop has them: the cards find out by themselves what belongs to the person. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly listType = input<ListType>();
}
