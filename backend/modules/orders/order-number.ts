import type { Order } from '#domain/order/order';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';

/** Returns the order number with the shop's prefix, as users see it. */
export async function formatOrderNumber(
  { orderId }: Pick<Order, 'orderId'>,
  tx: Transaction,
): Promise<string> {
  const { orderIdPrefix } = await readSettings(tx, 'settings/environment');
  return `${orderIdPrefix}${orderId ?? ''}`;
}

/** The label that a wallet transaction's text begins with. */
export type EntryLabel = readonly [section: string, name: string];

/** Returns the text of an order's wallet transaction, such as "Returned: ORD57", in the customer's language. */
export const describeOrderEntry = async (
  [section, name]: EntryLabel,
  order: Pick<Order, 'orderId' | 'userId'>,
  tx: Transaction,
): Promise<string> =>
  `${await translateFor(order.userId, section, name, tx)}: ${await formatOrderNumber(order, tx)}`;
