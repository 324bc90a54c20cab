import type { FieldTree } from '@angular/forms/signals';

type PriceField = FieldTree<number | null>;

/** Empties a discounted price that is no discount. Call it once the price is complete, not on each keystroke. */
export function clearEqualDiscount(price: PriceField, discountedPrice: PriceField): void {
  if (discountedPrice().value() === price().value()) discountedPrice().value.set(null);
}
