import type { Brand } from '#domain/brand/brand';
import type { Category } from '#domain/category/category';
import type { Listed } from '#domain/cloud/values';
import type { Section } from '#domain/page/section';
import type { Widget, WidgetSlide } from '#domain/page/widget';
import type { ProductListItem } from '#domain/product/product-list-item';

/** A section with all that it shows; each kind has something of its own. */
export interface FilledSection extends Section {
  widget?: Widget;
  slides?: readonly Listed<WidgetSlide>[];
  products?: readonly ProductListItem[];
  /** Categories, brands or services. */
  entries?: readonly Listed<Category | Brand>[];
}

export interface FilledPage {
  pageName: string;
  sections: readonly FilledSection[];
}
