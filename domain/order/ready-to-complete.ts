import { suppliedGoods } from './goods-to-deliver.ts';
import { isBillable, orderBalance } from './order-balance.ts';
import { awaitsDispatch } from './order-status.ts';
import type { Order } from './order.ts';

/**
 * Whether a confirmed order is done although nobody has delivered it: it holds no goods, and there is no cash to collect. The
 * purchase of a subscription also has to wait for the days that are left.
 */
export const isReadyToComplete = (order: Order): boolean =>
  awaitsDispatch(order) && isBillable(order) && !suppliedGoods(order).length && orderBalance(order).due === 0;
