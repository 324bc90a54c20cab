/** What the entries of a price list differ in, variants/types. */
export interface VariantType {
  type: string;
  active: boolean;
}

/** Ready values for a price list, variants/templates/options/{id}. */
export interface VariantTemplate {
  type: string;
  values: readonly string[];
}
