/** The attribute that distinguishes the entries of a price list, variants/types. */
export interface VariantType {
  type: string;
  active: boolean;
}

/** A reusable set of values for a price list, variants/templates/options/{id}. */
export interface VariantTemplate {
  type: string;
  values: readonly string[];
}
