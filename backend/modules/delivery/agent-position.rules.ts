import type { AgentPosition } from '#domain/delivery/agent-position';
import { orderViewingPermissions } from '#domain/user/manager-permissions';
import { hasPermission, isDeliveryAgent, isShopper, type Caller } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';

type View = 'all' | { customerId: string };

const isOwner = (caller: Caller, agentId: string | undefined) =>
  isDeliveryAgent(caller) && caller.uid === agentId;

const isDegrees = (limit: number) => (value: unknown) =>
  typeof value === 'number' && Math.abs(value) <= limit;

function canSave(
  caller: Caller,
  change: Created<AgentPosition> | Updated<AgentPosition>,
  { now }: Transaction,
): boolean {
  const isValid =
    isOwner(caller, change.ids[0]) &&
    changesAreValid(change, { latitude: isDegrees(90), longitude: isDegrees(180) });
  if (isValid) change.after.reportedAt = now;
  return isValid;
}

/** agentPositions/{uid}. A customer's access is a filter on the document, so an open subscription loses it too. */
export const agentPositionRules = {
  view: (caller, [agentId]): View | undefined => {
    if (isOwner(caller, agentId) || hasPermission(caller, ...orderViewingPermissions)) return 'all';
    return isShopper(caller) ? { customerId: caller.uid } : undefined;
  },
  scope: view => (view === 'all' ? [] : [['customerIds', 'has', view.customerId]]),
  project: ({ latitude, longitude, reportedAt }) => ({ latitude, longitude, reportedAt }),
  hiddenFields: () => ['customerIds'],

  create: canSave,
  update: canSave,
} satisfies Rules<AgentPosition, View>;
