import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { hasActiveAgent } from '#domain/delivery/delivery-status';
import { openStatuses } from '#domain/order/order-status';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';
import { assignWaitingPickDropJobs, reassignPickDropJobs } from '../pick-drop/choose-agent.ts';

/**
 * Returns the open orders of an agent who is blocked or gets another role, so that staff choose a new agent. Pick-and-drop
 * jobs go to another agent at once, as new ones do.
 */
export const onAgentDeactivated = onWrite('users/{uid}', async ({ before, after, ids: [uid] }, tx) => {
  if (isActiveAgent(before) && !isActiveAgent(after)) await tx.enqueue('releaseDeliveries', uid!);
});

/** Pick-and-drop jobs of today and later that no agent could take go to the next one who is active. */
export const onAgentActivated = onWrite('users/{uid}', async ({ before, after }, tx) => {
  if (!isActiveAgent(before) && isActiveAgent(after)) await tx.enqueue('assignWaitingPickDropJobs', null);
});

export const assignWaitingJobs = defineJob(
  'assignWaitingPickDropJobs',
  async (_, { store, environment }: BackendContext) =>
    assignWaitingPickDropJobs(store, (await environment()).timeZone),
);

export const releaseDeliveries = defineJob(
  'releaseDeliveries',
  async (agentId, { store }: BackendContext) => {
    const orders = await store.list('orders', {
      where: [
        ['deliveryAgentId', '==', agentId],
        ['status', 'in', openStatuses],
      ],
    });
    for (const { id } of orders)
      await store.transaction(async tx => {
        // Either may have changed since the orders were listed.
        const [agent, order] = [await tx.read(`users/${agentId}`), await tx.read(`orders/${id}`)];
        if (isActiveAgent(agent) || order?.deliveryAgentId !== agentId || !hasActiveAgent(order)) return;
        await tx.update(`orders/${id}`, { deliveryStatus: 'rejected', isAgentUnavailable: true });
      });
    await reassignPickDropJobs(agentId, store);
  },
);
