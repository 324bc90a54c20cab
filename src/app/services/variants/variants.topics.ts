import type { WithId } from '#domain/cloud/values';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { VariantTemplate, VariantType } from '#domain/variants/variant-type';

/** What the product editor offers to choose from. */
export interface VariantsTopics {
  'variants:getAllColors': [];
  'variants:publishAllColors': [colors: WithId<ColorSwatch>[]];
  /** The index is that of the shown list, and comes back with the answer. */
  'variants:deleteColor': [colorId: string, index: number];
  'variants:deleteColorSuccess': [index: number];
  'variants:getVariantsTypeData': [];
  /** Those that are switched on, told again after every change. */
  'variants:publishVariantsTypeData': [types: VariantType[]];
  'variants:getAllTemplates': [];
  'variants:publishAllTemplates': [templates: WithId<VariantTemplate>[]];
}
