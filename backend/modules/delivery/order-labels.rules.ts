import type { Rules } from '#backend/engine/access/rules';
import { handlesOrders } from '../orders/status/find-order.ts';

/** ordersMetaData/customLabel: the labels that orders can carry. It is maintained outside the app. */
export const orderLabelsRules = {
  view: caller => handlesOrders(caller) || undefined,
} satisfies Rules<object>;
