import type { Brand } from '../brand/brand.ts';
import type { Category } from '../category/category.ts';
import type { WithId } from '../cloud/values.ts';
import type { ProductListItem } from '../product/product-list-item.ts';
import type { Section } from './section.ts';
import type { Widget, WidgetSlide } from './widget.ts';

/** A section with its content loaded. Which fields are set depends on the widget type. */
export interface ResolvedSection extends Section {
  widget?: Widget;
  slides?: readonly WithId<WidgetSlide>[];
  products?: readonly ProductListItem[];
  /** Categories, brands or services. */
  entries?: readonly WithId<Category | Brand>[];
  /** The content could not be read. */
  hasFailed?: true;
}

export interface ResolvedPage {
  pageName: string;
  sections: readonly ResolvedSection[];
}

/** Replaces the sections that could not be read by what the page has shown so far, if anything. */
export const keepShownSections = (
  sections: readonly ResolvedSection[],
  shown: readonly ResolvedSection[] = [],
): readonly ResolvedSection[] =>
  sections.flatMap(section =>
    section.hasFailed ? (shown.find(({ widgetID }) => widgetID === section.widgetID) ?? []) : section,
  );
