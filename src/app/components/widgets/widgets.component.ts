import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  inject,
  input,
  signal,
  type OnInit,
} from '@angular/core';
import type { ResolvedSection } from '#domain/page/resolved-section';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CategoryGridComponent } from '../catalog/category-grid/category-grid.component.ts';
import { FeatureProductsComponent } from '../catalog/feature-products/feature-products.component.ts';
import { ProductActions } from '../catalog/product-card/product-actions.ts';
import { ProductGridComponent } from '../catalog/product-grid/product-grid.component.ts';
import { ContentBlockComponent } from './content-block.component.ts';
import { firstSections, preloadFirstImages } from './first-sections.ts';
import { WidgetBannerSliderComponent } from './widget-banner-slider.component.ts';
import { WidgetDocumentComponent } from './widget-document.component.ts';
import { WidgetFormComponent } from './widget-form.component.ts';
import { WidgetImagesBannerComponent } from './widget-images-banner.component.ts';
import { WidgetVendorsComponent } from './widget-vendors.component.ts';

/** Long enough for the first sections to be painted, even on a slow device. */
const FIRST_PAINT_DELAY_MS = 300;

/** Renders the widget sections of a page configured by the administrator. */
@Component({
  selector: 'app-widgets',
  imports: [
    CategoryGridComponent,
    ContentBlockComponent,
    FeatureProductsComponent,
    ProductGridComponent,
    TranslatePipe,
    WidgetBannerSliderComponent,
    WidgetDocumentComponent,
    WidgetFormComponent,
    WidgetImagesBannerComponent,
    WidgetVendorsComponent,
  ],
  templateUrl: './widgets.component.html',
  styleUrl: './widgets.component.css',
})
export class WidgetsComponent implements OnInit {
  /** Fully loaded by WidgetsService, so that no late data causes a layout shift. */
  readonly sections = input.required<readonly ResolvedSection[]>();
  /** Set this on a page that a form must not navigate away from, such as the home tab or a product. */
  readonly embedded = input(false, { transform: booleanAttribute });

  /** Sections below the fold are deferred, so that they do not delay the first paint. */
  protected readonly visibleSections = computed(() =>
    this.isFirstPaintDone() ? this.sections() : firstSections(this.sections()),
  );
  private readonly isFirstPaintDone = signal(false);

  protected readonly actions = inject(ProductActions);

  constructor() {
    afterNextRender(() => setTimeout(() => this.isFirstPaintDone.set(true), FIRST_PAINT_DELAY_MS));
  }

  ngOnInit(): void {
    preloadFirstImages(this.sections());
  }
}
