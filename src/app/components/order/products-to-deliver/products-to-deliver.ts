import { goodsToDeliver, type OrderToPack } from '#domain/order/goods-to-deliver';
import type { Order } from '#domain/order/order';
import type { StoredImage } from '#domain/product/image';

interface ProductToDeliver {
  name: string;
  color: string | undefined;
  img: StoredImage | undefined;
  totalQuantity: number;
  /** One entry per order line. */
  quantityPerOrder: { quantity: number; orderId: Order['orderId']; weight: string | null }[];
}

/** Groups what is left to deliver by product, in order of first appearance. A product's packs share one row. */
export function productsQuantityPerOrder(
  orders: readonly (OrderToPack & Pick<Order, 'orderId'>)[],
  by: 'shop' | 'vendor',
): ProductToDeliver[] {
  const rows = new Map<string, ProductToDeliver>();
  for (const order of orders)
    for (const { productId, name, color, img, quantity, pack } of goodsToDeliver(order, by)) {
      const row = rows.get(productId) ?? {
        name,
        color: color?.name,
        img,
        totalQuantity: 0,
        quantityPerOrder: [],
      };
      row.totalQuantity += quantity;
      row.quantityPerOrder.push({ quantity, orderId: order.orderId, weight: pack?.weight ?? null });
      rows.set(productId, row);
    }
  return [...rows.values()];
}
