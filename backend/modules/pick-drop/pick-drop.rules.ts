import type { WhereClause } from '#domain/cloud/query';
import { nextPickDropStatus, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import { isAdmin, isDeliveryAgent, isShopper } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

/** features/pickDrop/orders/{id}. Only `pickDrop-createOrder` creates them. */
export const pickDropOrdersRules = {
  view: (caller): readonly WhereClause[] | undefined => {
    if (isAdmin(caller)) return [];
    if (isShopper(caller)) return [['user.id', '==', caller.uid]];
    return isDeliveryAgent(caller) ? [['delivery.agentId', '==', caller.uid]] : undefined;
  },
  scope: filters => filters,
  update: (caller, change) => {
    const { delivery, status } = change.before;
    return (
      isDeliveryAgent(caller) &&
      delivery.agentId === caller.uid &&
      changesAreValid(change, { status: value => !!value && value === nextPickDropStatus[status] })
    );
  },
} satisfies Rules<PickDropOrder, readonly WhereClause[]>;
