import type { CartItem } from '../cart/cart-item.ts';
import type { OrderLine } from './order-line.ts';

/** Turns an order line back into a cart item, without the fields that belong to its order. */
export function toCartItem(line: OrderLine): CartItem {
  const item: CartItem & Partial<OrderLine> = { ...line, commentImgs: [] };
  if (line.totalPieces !== undefined && line.pack) item.price = line.pack.price;
  for (const field of ORDER_FIELDS) Reflect.deleteProperty(item, field);
  return item.orderType === 'quotation' ? withoutPrice(item) : item;
}

/** Removes the price that staff quoted, because it applies only to that order. */
const withoutPrice = (item: CartItem): CartItem => ({
  ...item,
  price: 0,
  mrpPrice: 0,
  ...(item.pack && { pack: { ...item.pack, price: 0 } }),
});

const ORDER_FIELDS: readonly (keyof OrderLine)[] = [
  'gstObj',
  'couponDiscount',
  'membershipDiscount',
  'totalPieces',
  'vendorStatus',
  'rating',
];
