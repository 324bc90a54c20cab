import { Component, inject, input, output } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { SharedProducts } from '#app/services/shared/shared-products';
import { screenWidth } from '../../ui/images/screen-width.ts';
import { ProductCardComponent } from '../product-card/product-card.component.ts';
import { SlideComponent, SlidesComponent } from '../../ui/slides/slides.component.ts';

/** A row of products to swipe through. What a tap on one opens is up to the page. */
@Component({
  selector: 'app-feature-products',
  imports: [ProductCardComponent, SlideComponent, SlidesComponent],
  template: `
    @if (products().length && shared.showsPrices() !== undefined) {
      <app-slides gap="10" [perView]="perView">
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
    /* From one edge of the screen to the other, with room for the shadows. */
    app-slides {
      --slides-room: 4px var(--edge) 16px;
      margin-inline: calc(-1 * var(--edge));
    }
  `,
})
export class FeatureProductsComponent {
  /** As the shop has them: the cards find out by themselves what belongs to the person. */
  readonly products = input.required<readonly ProductListItem[]>();
  readonly productClicked = output<ProductListItem>();

  protected readonly perView = screenWidth <= 786 ? 2.5 : 3.5;
  protected readonly shared = inject(SharedProducts);
}
