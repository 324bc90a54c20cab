import { readNumber } from './read-number.ts';

/** Whether an order is large enough for a reward. One whose minimum is missing is for no order, and not for all. */
export const reachesMinimum = (amount: number, minimum: number | null | undefined): boolean =>
  (readNumber(minimum) ?? Infinity) <= amount;
