/** A property by which shoppers choose among products, features/filters/list/{id}. */
export interface Filter {
  /** In small letters; products hold their values under it. */
  name: string;
  active: boolean;
  values: readonly string[];
  /** On whose lists it is offered. An empty list: on none; a missing one: on all. */
  categories?: readonly string[];
  brands?: readonly string[];
}

/** What a shopper has chosen in the filter sheet. */
export interface AppliedFilters {
  /** On a category's list the ids of brands, on a brand's list the names of categories. */
  parentFilterObj: { type: 'brands' | 'categories'; ids: readonly string[] };
  priceRange: { lower: number; upper: number };
  discountRange: readonly [from: number, to: number];
  ratingRange: readonly [from: number, to: number];
  adminFilters: readonly CheckedFilter[];
  active: boolean;
}

/** What the filter sheet is closed with. */
export type ShopFilterSelection =
  | { clearAll: true }
  | ({ clearAll: false; parentObj: AppliedFilters['parentFilterObj'] } & Pick<
      AppliedFilters,
      'priceRange' | 'discountRange' | 'ratingRange' | 'adminFilters'
    >);

export interface CheckedFilter extends Omit<Filter, 'values'> {
  values: readonly { value: string; isChecked: boolean }[];
}

/** A category or brand with what lies below it, for choosing where a filter is offered. */
export interface Choice {
  id: string;
  name: string;
  active: boolean;
}

export interface ChoiceWithSublist extends Choice {
  sublist: readonly Choice[];
}
