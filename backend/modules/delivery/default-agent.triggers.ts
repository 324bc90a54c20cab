import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { isSlotClosed, slotsDocumentId } from '#domain/delivery/delivery-slots';
import { findAgentTask, needsAgent } from '#domain/delivery/delivery-status';
import { hasObstacles } from '#domain/order/order-obstacles';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { readShopNow } from '../orders/read-shop-now.ts';
import { assignAgent } from './assign-agent.ts';

const DAY_MS = 24 * 60 * 60_000;

/** Gives an order to its customer's default agent once it is confirmed and nothing in the order stands in its way. */
export const assignDefaultAgent = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!after || !needsAgent(after)) return;
  if (before && needsAgent(before) && !hasObstacles(before, await readShopNow(before, tx))) return;
  await giveToDefaultAgent(id!, tx);
});

/** Queues the orders that have waited because staff had closed their delivery time. */
export const detectReopenedTimes = onWrite(
  'features/delivery/manageSlots/{day}',
  async ({ before, after, ids: [day] }, tx) => {
    const times = [undefined, ...(before?.slots ?? [])];
    if (times.some(time => isSlotClosed(time, before) && !isSlotClosed(time, after)))
      await tx.enqueue('assignReopenedDay', day!);
  },
);

export const assignReopenedDay = defineJob(
  'assignReopenedDay',
  async (day, { environment, store }: BackendContext) => {
    const { timeZone } = await environment();
    const noon = Date.parse(`${day} 12:00Z`);
    const orders = await store.list('orders', {
      where: [
        ['status', '==', 'Confirmed'],
        // They store noon of the day in the shop's time zone.
        ['scheduledDate', '>', new Date(noon - DAY_MS)],
        ['scheduledDate', '<', new Date(noon + DAY_MS)],
      ],
    });
    for (const { id, scheduledDate } of orders)
      if (scheduledDate && slotsDocumentId(new Date(scheduledDate), timeZone) === day)
        await store.transaction(tx => giveToDefaultAgent(id, tx));
  },
);

/**
 * Does nothing if staff have already chosen an agent, or if something stands in the order's way. If the default agent no longer
 * delivers, the order is marked for staff, like the agent's other orders.
 */
async function giveToDefaultAgent(orderDocId: string, tx: Transaction): Promise<void> {
  const path = `orders/${orderDocId}` as const;
  // Other triggers may have cancelled it since, because nothing is left of it.
  const order = await tx.read(path);
  if (!order || !needsAgent(order) || hasObstacles(order, await readShopNow(order, tx))) return;
  const agentId = (await tx.read(`users/${order.userId}`))?.defaultDeliveryAgentId;
  if (!agentId) return;
  if (isActiveAgent(await tx.read(`users/${agentId}`)))
    // The day's deliveries of all subscriptions are created at midnight, and the cash for them is due from then on.
    await assignAgent(order, agentId, tx, {
      notifies: !order.subscription && findAgentTask(order) === 'delivery',
    });
  else
    await tx.update(path, { deliveryAgentId: agentId, deliveryStatus: 'rejected', isAgentUnavailable: true });
}
