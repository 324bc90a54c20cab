import { afterNextRender, Component, computed, inject, input, signal } from '@angular/core';
import type { ResolvedSection } from '#domain/page/resolved-section';
import { CategoryGridComponent } from '../catalog/category-grid/category-grid.component.ts';
import { FeatureProductsComponent } from '../catalog/feature-products/feature-products.component.ts';
import { ProductActions } from '../catalog/product-card/product-actions.ts';
import { ProductGridComponent } from '../catalog/product-grid/product-grid.component.ts';
import { BannerSliderComponent } from './banner-slider.component.ts';
import { ContentBlockComponent } from './content-block.component.ts';
import { DocumentCardComponent } from './document-card.component.ts';
import { ImageBannerComponent } from './image-banner.component.ts';
import { VendorTilesComponent } from './vendor-tiles.component.ts';

/** Milliseconds in which the first sections reach the screen, also on a slow phone. */
const firstLook = 300;

/** The sections of a page that the shop's owner has composed, one below the other. */
@Component({
  selector: 'app-widgets',
  imports: [
    BannerSliderComponent,
    CategoryGridComponent,
    ContentBlockComponent,
    DocumentCardComponent,
    FeatureProductsComponent,
    ImageBannerComponent,
    ProductGridComponent,
    VendorTilesComponent,
  ],
  templateUrl: './widgets.component.html',
  styleUrl: './widgets.component.css',
})
export class WidgetsComponent {
  /** From WidgetsService, with all that they show: nothing jumps, since nothing comes later. */
  readonly sections = input.required<readonly ResolvedSection[]>();

  /** What lies below the screen comes a moment later: it would keep people waiting for the rest. */
  protected readonly shown = computed(() => (this.isDrawn() ? this.sections() : this.sections().slice(0, 3)));
  private readonly isDrawn = signal(false);

  protected readonly actions = inject(ProductActions);

  constructor() {
    afterNextRender(() => setTimeout(() => this.isDrawn.set(true), firstLook));
  }
}
