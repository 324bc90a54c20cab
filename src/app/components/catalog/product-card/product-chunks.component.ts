import { Component, computed, inject, input } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '#app/services/shared/shared-products';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { type ListType, ProductCardComponent } from './product-card.component.ts';

/** Full rows, whether two, three or four cards stand in one. */
const cardsOnShelf = 12;

/**
 * As many products as somebody has patience for. They lie on shelves, and the browser looks at no card before its shelf
 * comes near.
 */
@Component({
  selector: 'app-product-shelves',
  imports: [ProductCardComponent],
  template: `
    @if (shared.showsPrices() !== undefined) {
      @for (shelf of shelves(); track $index) {
        <div [class]="kind()">
          @for (item of shelf; track item.id) {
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
      overflow-clip-margin: 20px; /* for the shadows */
    }
    .grid {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    @media (width >= 576px) {
      .grid {
        grid-template-columns: repeat(3, minmax(0, 1fr));
      }
    }
    @media (width >= 992px) {
      .grid {
        grid-template-columns: repeat(4, minmax(0, 1fr));
      }
    }
  `,
})
export class ProductChunksComponent {
  readonly products = input.required<readonly ProductListItem[]>();
  readonly kind = input.required<'grid' | 'list'>();
  readonly listType = input<ListType>();

  protected readonly shared = inject(SharedProducts);
  protected readonly shelves = computed(() => {
    const gone = this.listType() === 'wishlist' ? this.wishlist.goneProductIds() : [];
    const products = gone.length ? this.products().filter(({ id }) => !gone.includes(id)) : this.products();
    return Array.from({ length: Math.ceil(products.length / cardsOnShelf) }, (_, shelf) =>
      products.slice(shelf * cardsOnShelf, (shelf + 1) * cardsOnShelf),
    );
  });
  private readonly wishlist = inject(WishlistService);
}
