import type { Order } from '#domain/order/order';
import type { StoredImage } from '#domain/product/image';

export interface ProductToDeliver {
  name: string;
  img: StoredImage | undefined;
  totalQuantity: number;
  /** One entry per order line. */
  quantityPerOrder: { quantity: number; orderId: Order['orderId']; weight: string | null }[];
}

/** Groups the lines of the orders by product, in order of first appearance. A product's packs share one row. */
export function productsQuantityPerOrder(
  orders: readonly Pick<Order, 'orderId' | 'products'>[],
): ProductToDeliver[] {
  const rows = new Map<string, ProductToDeliver>();
  for (const { orderId, products } of orders)
    for (const { productId, name, img, quantity, pack, orderType } of products) {
      // A subscription's goods are in the orders of its deliveries.
      if (orderType === 'membership' || orderType === 'subscription') continue;
      const row = rows.get(productId) ?? { name, img, totalQuantity: 0, quantityPerOrder: [] };
      row.totalQuantity += quantity;
      row.quantityPerOrder.push({ quantity, orderId, weight: pack?.weight ?? null });
      rows.set(productId, row);
    }
  return [...rows.values()];
}
