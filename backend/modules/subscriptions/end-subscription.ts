import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { orderBalance, suppliedPrice, totalOf } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import {
  isChargedInAdvance,
  listPurchasedPlans,
  purchasedPlanPrice,
  type ProductSubscription,
  type PurchasedPlan,
} from '#domain/subscription/product-subscription';
import { getNextDate } from '#domain/subscription/subscription-progress';
import type { Transaction } from '#backend/engine/store/transaction';
import { purchasedSubscriptionId } from './purchased-deliveries.ts';

/**
 * Ends a subscription that its owner or staff remove. If it was charged in advance and deliveries are missing, its document
 * stays for staff: after a direct checkout, nothing else tells what was paid.
 */
export async function endSubscription(id: string, tx: Transaction): Promise<void> {
  const path = `subscriptions/${id}` as const;
  const subscription = await tx.read(path);
  if (!subscription || subscription.ended) return;
  if (!isChargedInAdvance(subscription) || !getNextDate(subscription)) return tx.delete(path);
  await tx.update(path, {
    active: false,
    ended: { at: tx.now, paid: await findPaidAmount(subscription, tx) },
  });
}

/** What was paid for the whole plan, directly or with the order that bought it. */
async function findPaidAmount(
  { id, purchaseOrderId, payment, amountPayable }: WithId<ProductSubscription>,
  tx: Transaction,
): Promise<number> {
  if (!purchaseOrderId) return payment?.completed ? amountPayable : 0;
  const purchase = await tx.read(`orders/${purchaseOrderId}`);
  const plans = purchase ? listPurchasedPlans(purchase) : [];
  const plan = plans.find(({ index }) => purchasedSubscriptionId(purchase!, index) === id);
  return plan ? paidForPlan(purchase!, plan) : 0;
}

/** The part of a plan's price that its purchase has received. */
export function paidForPlan(purchase: Order, plan: PurchasedPlan): number {
  const price = purchasedPlanPrice(purchase, plan);
  if (orderBalance(purchase).isPaid) return roundMoney(price);
  const received = totalOf(purchase.ledger?.paid);
  return roundMoney((price * received) / (suppliedPrice(purchase) || 1));
}
