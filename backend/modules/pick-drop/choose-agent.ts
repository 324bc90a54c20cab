import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { findParcelHolder, nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import { isPickupDayOver } from '#domain/pick-drop/pickup-time';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

const openStatuses = Object.keys(nextPickDropStatus);

/** Returns the customer's default agent, or else the active agent with the fewest open jobs. */
export async function chooseAgent(customerId: string, tx: Transaction): Promise<string | undefined> {
  const defaultAgentId = (await tx.read(`users/${customerId}`))?.defaultDeliveryAgentId;
  const agents = await tx.list('users', { where: [['role', '==', 'deliveryAgent']] });
  const agentIds = agents.filter(isActiveAgent).map(({ id }) => id);
  if (defaultAgentId && agentIds.includes(defaultAgentId)) return defaultAgentId;
  const openJobs = await tx.list(PICK_DROP_ORDERS, { where: [['status', 'in', openStatuses]] });
  const countJobs = (id: string) => openJobs.filter(({ delivery }) => delivery.agentId === id).length;
  return agentIds.sort((a, b) => countJobs(a) - countJobs(b))[0];
}

/**
 * Gives the open jobs of an agent who is no longer active to other agents. Without one, they wait for the next active agent, or
 * for staff to assign them. Their status becomes pending again, because the new agent does not have the parcel yet, and the job
 * names who has it.
 */
export async function reassignPickDropJobs(agentId: string, store: DocumentStore): Promise<void> {
  const where = [
    ['delivery.agentId', '==', agentId],
    ['status', 'in', openStatuses],
  ] as const;
  for (const { id } of await store.list(PICK_DROP_ORDERS, { where }))
    await store.transaction(async tx => {
      // Either may have changed since the jobs were listed.
      const job = await tx.read(`${PICK_DROP_ORDERS}/${id}`);
      if (job?.delivery.agentId !== agentId || !nextPickDropStatus[job.status]) return;
      const agent = await tx.read(`users/${agentId}`);
      if (isActiveAgent(agent)) return;
      const newAgentId = await chooseAgent(job.user.id, tx);
      const { cost } = job.delivery;
      const pickedUpBy = job.status === 'picked' ? agent?.name : findParcelHolder(job);
      await tx.update(`${PICK_DROP_ORDERS}/${id}`, {
        delivery: { cost, ...(newAgentId && { agentId: newAgentId }), ...(pickedUpBy && { pickedUpBy }) },
        status: 'pending',
      });
    });
}

/**
 * Gives the jobs that no agent could take to the agents who are active now. Those of earlier days are left to staff, who also
 * see them.
 */
export async function assignWaitingPickDropJobs(store: DocumentStore, timeZone: string): Promise<void> {
  for (const { id, delivery } of await store.list(PICK_DROP_ORDERS, { where: [['status', '==', 'pending']] }))
    if (!delivery.agentId)
      await store.transaction(async tx => {
        // Staff may have assigned or cancelled it since the jobs were listed.
        const job = await tx.read(`${PICK_DROP_ORDERS}/${id}`);
        if (job?.status !== 'pending' || job.delivery.agentId) return;
        if (isPickupDayOver(job.pickup, tx.now, timeZone)) return;
        const agentId = await chooseAgent(job.user.id, tx);
        if (agentId) await tx.update(`${PICK_DROP_ORDERS}/${id}`, { 'delivery.agentId': agentId });
      });
}
