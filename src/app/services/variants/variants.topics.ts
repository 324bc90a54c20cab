import type { WithId } from '#domain/cloud/values';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { VariantTemplate, VariantType } from '#domain/variants/variant-type';

/** The choices in the product editor. */
export interface VariantsTopics {
  'variants:getAllColors': [];
  'variants:publishAllColors': [colors: WithId<ColorSwatch>[]];
  /** `index` is the row in the displayed list, and is echoed in the response. */
  'variants:deleteColor': [colorId: string, index: number];
  'variants:deleteColorSuccess': [index: number];
  'variants:getVariantsTypeData': [];
  /** The active types, published again after every change. */
  'variants:publishVariantsTypeData': [types: VariantType[]];
  'variants:getAllTemplates': [];
  'variants:publishAllTemplates': [templates: WithId<VariantTemplate>[]];
}
