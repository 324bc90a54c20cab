import { builtInEnvironment } from '#domain/config/environment';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';

/** Returns the order number with the shop's prefix, as users see it. */
export async function formatOrderNumber(
  { orderId }: Pick<Order, 'orderId'>,
  tx: Transaction,
): Promise<string> {
  const settings = await tx.read<{ orderIdPrefix?: string }>('settings/environment');
  return `${settings?.orderIdPrefix ?? builtInEnvironment.orderIdPrefix}${orderId ?? ''}`;
}
