import type { WhereClause } from '#domain/cloud/query';
import { nextPickDropStatus, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import type { PickDropSettings } from '#domain/pick-drop/pick-drop-price';
import { hasPermission, isDeliveryAgent, isShopper } from '#backend/engine/access/caller';
import { changesAreValid, type AllFieldValidators } from '#backend/engine/access/field-rules';
import {
  isAmount,
  isBoolean,
  isDate,
  isNumber,
  isObject,
  isPercent,
  isText,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** features/pickDrop */
export const pickDropFields: AllFieldValidators<PickDropSettings> = {
  active: isBoolean,
  deliveryByWeight: objectWith({ baseCost: isAmount, baseWeight: isAmount, cost: isAmount }),
  costPerKm: isAmount,
  gst: isPercent,
};

const isStop = objectWith({ address: isText, lat: isNumber, lng: isNumber });

/** features/pickDrop/orders/{id} */
export const pickDropOrderFields: AllFieldValidators<PickDropOrder> = {
  orderId: isNumber,
  user: objectWith({ id: isText, name: isText }),
  pickup: isStop,
  drop: isStop,
  packageDetails: isText,
  weight: isAmount,
  delivery: objectWith({ cost: isAmount, agentId: optional(isText), pickedUpBy: optional(isText) }),
  status: oneOf('pending', 'picked', 'delivered', 'cancelled'),
  payment: isObject,
  cancelData: objectWith({ reason: optional(isText) }),
  createdAt: isDate,
};

/** features/pickDrop/orders/{id}. Only `pickDrop-createOrder` creates them. */
export const pickDropOrdersRules = {
  view: (caller): readonly WhereClause[] | undefined => {
    if (hasPermission(caller, 'admin-orders')) return [];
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
