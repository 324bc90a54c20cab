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

/** What a page shows of its sections. */
export interface ShownSections {
  sections: readonly ResolvedSection[];
  /** Something could not be read, so the page has to be loaded again. */
  hasFailed: boolean;
}

/**
 * Replaces what could not be read by what the page has shown so far, if anything. `loaded` is undefined if the whole request
 * failed.
 */
export function keepShownSections(
  loaded: readonly ResolvedSection[] | undefined,
  shown: readonly ResolvedSection[] = [],
): ShownSections {
  if (!loaded) return { sections: shown, hasFailed: true };
  const sections = loaded.flatMap(section =>
    section.hasFailed ? (shown.find(({ widgetID }) => widgetID === section.widgetID) ?? []) : section,
  );
  return { sections, hasFailed: loaded.some(({ hasFailed }) => hasFailed) };
}
