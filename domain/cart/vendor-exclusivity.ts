import type { CartItem } from './cart-item.ts';

type Sold = Pick<CartItem, 'vendorId'>;

/** A seller who shares no cart has it alone: with others, the cart must be emptied first. */
export function canShareCart(
  item: Sold,
  lines: readonly Sold[],
  exclusiveVendors: readonly string[],
): boolean {
  const isExclusive = ({ vendorId }: Sold) => exclusiveVendors.includes(vendorId);
  return lines.every(line => line.vendorId === item.vendorId || !(isExclusive(item) || isExclusive(line)));
}
