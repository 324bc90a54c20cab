import { expect } from 'vitest';
import type { Order, OrderStatus } from '#domain/order/order';

interface Staff {
  call(name: 'orders-changeStatus', request: object): Promise<unknown>;
}

/** Gives an order one status after the other. Fails if the server refuses one, because the rest would prove nothing. */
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
