import { expect } from 'vitest';
import type { Order, OrderStatus } from '#domain/order/order';

interface Staff {
  call(name: 'orders-changeStatus', request: object): Promise<unknown>;
}

/** Changes an order's status step by step. Fails if the server rejects a step. */
export async function moveOrder(
  staff: Staff,
  { orderId }: Pick<Order, 'orderId'>,
  ...statuses: readonly OrderStatus[]
): Promise<void> {
  for (const status of statuses)
    expect(await staff.call('orders-changeStatus', { orderId, status }), status).toMatchObject({
      success: true,
    });
}
