import type { Order } from '#domain/order/order';
import { orderBalance } from '#domain/order/order-balance';
import {
  getNextDate,
  isChargedInAdvance,
  type ProductSubscription,
} from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';

/**
 * Ends a subscription that its owner or staff remove. If it was charged in advance and deliveries are missing, its document
 * stays for staff: after a direct checkout, nothing else tells what was paid.
 */
export async function endSubscription(id: string, tx: Transaction): Promise<void> {
  const path = `subscriptions/${id}` as const;
  const subscription = await tx.read(path);
  if (!subscription || subscription.ended) return;
  if (!isChargedInAdvance(subscription) || !getNextDate(subscription)) return tx.delete(path);
  const { purchaseOrderId } = subscription;
  const purchase = purchaseOrderId ? await tx.read(`orders/${purchaseOrderId}`) : undefined;
  await tx.update(path, { active: false, ended: { at: tx.now, paid: paidForPlan(subscription, purchase) } });
}

/** What was paid for the whole plan, directly or with the order that bought it. */
export function paidForPlan(
  { amountPayable, payment }: Pick<ProductSubscription, 'amountPayable' | 'payment'>,
  purchase: Order | undefined,
): number {
  const isPaid = purchase ? orderBalance(purchase).isPaid : payment?.completed;
  return isPaid ? amountPayable : 0;
}
