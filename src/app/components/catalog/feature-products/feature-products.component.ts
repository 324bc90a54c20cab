import { Component, inject, input, output } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ProductCardComponent } from '../product-card/product-card.component.ts';
import { SlideComponent, SlidesComponent } from '../../ui/slides/slides.component.ts';

/** A horizontal product carousel. The parent decides what a tap opens. */
@Component({
  selector: 'app-feature-products',
  imports: [ProductCardComponent, SlideComponent, SlidesComponent],
  template: `
    @if (products().length && shared.showsPrices() !== undefined) {
      <app-slides gap="10">
        @for (item of products(); track item.id) {
          <app-slide>
            <app-product-card kind="slide" [item]="item" (opened)="productClicked.emit(item)" />
          </app-slide>
        }
      </app-slides>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* Spans the full screen width, with padding for the card shadows. */
    app-slides {
      --per-view: 2.5;
      --arrow-top: 54px; /* beside the pictures: further down, the arrows would cover a name */
      --slides-padding: 4px var(--page-margin) 16px;
      margin-inline: calc(-1 * var(--page-margin));
    }
    @media (width >= 576px) {
      app-slides {
        --per-view: 3.5;
      }
    }
    @media (width >= 768px) {
      app-slides {
        --per-view: 4.5;
      }
    }
    @media (width >= 992px) {
      app-slides {
        --per-view: 5.5;
      }
    }
  `,
})
export class FeatureProductsComponent {
  /** Products as stored. Each card applies the user's prices, cart and wishlist itself. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly productClicked = output<ProductListItem>();

  protected readonly shared = inject(SharedProducts);
}
