import type { CartItem } from './cart-item.ts';

type VendorItem = Pick<CartItem, 'vendorId'>;

/** Whether the item can be added to these lines. An exclusive vendor's products cannot be mixed with any others. */
export function canShareCart(
  item: VendorItem,
  lines: readonly VendorItem[],
  exclusiveVendors: readonly string[],
): boolean {
  const isExclusive = ({ vendorId }: VendorItem) => exclusiveVendors.includes(vendorId);
  return lines.every(line => line.vendorId === item.vendorId || !(isExclusive(item) || isExclusive(line)));
}

/** Whether these lines can be ordered together. */
export const canOrderTogether = (
  lines: readonly VendorItem[],
  exclusiveVendors: readonly string[],
): boolean => lines.every(line => canShareCart(line, lines, exclusiveVendors));
