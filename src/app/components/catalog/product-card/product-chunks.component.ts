import { Component, computed, inject, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '#app/services/shared/shared-products';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { type ListType, ProductCardComponent } from './product-card.component.ts';

/** Divisible by 2, 3 and 4, so that every grid layout has full rows. */
const CHUNK_SIZE = 12;

/**
 * Renders a product list of any length. Cards are grouped into chunks with `content-visibility: auto`, so the
 * browser skips layout and paint for chunks far from the viewport.
 */
@Component({
  selector: 'app-product-chunks',
  imports: [ProductCardComponent],
  template: `
    @if (shared.showsPrices() !== undefined) {
      @for (chunk of chunks(); track $index) {
        <div [class]="kind()">
          @for (item of chunk; track item.id) {
            <app-product-card [kind]="kind()" [item]="item" [listType]="listType()" />
          }
        </div>
      }
    }
  `,
  styles: `
    :host,
    div {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-m);
    }
    div {
      content-visibility: auto;
      contain-intrinsic-block-size: auto 1620px;
      overflow-clip-margin: 20px; /* do not clip the card shadows */
    }
    .grid {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    @media (width >= 576px) {
      .grid {
        grid-template-columns: repeat(3, minmax(0, 1fr));
      }
    }
    @media (width >= 768px) {
      .grid {
        grid-template-columns: repeat(4, minmax(0, 1fr));
      }
      .list {
        grid-template-columns: repeat(2, minmax(0, 1fr));
      }
    }
    @media (width >= 1100px) {
      .list {
        grid-template-columns: repeat(3, minmax(0, 1fr));
      }
    }
  `,
})
export class ProductChunksComponent {
  readonly products = input.required<readonly ProductListItem[]>();
  readonly kind = input.required<'grid' | 'list'>();
  readonly listType = input<ListType>();

  protected readonly shared = inject(SharedProducts);
  protected readonly chunks = computed(() => {
    const removedIds = this.listType() === 'wishlist' ? this.wishlist.removedProductIds() : [];
    const products = removedIds.length
      ? this.products().filter(({ id }) => !removedIds.includes(id))
      : this.products();
    return Array.from({ length: Math.ceil(products.length / CHUNK_SIZE) }, (_, index) =>
      products.slice(index * CHUNK_SIZE, (index + 1) * CHUNK_SIZE),
    );
  });
  private readonly wishlist = inject(WishlistService);
}
