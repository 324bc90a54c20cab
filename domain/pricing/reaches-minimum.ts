/** Whether an order is large enough for a reward. One whose minimum is missing is for no order, and not for all. */
export const reachesMinimum = (amount: number, minimum: number | null | undefined): boolean =>
  Number.parseFloat(String(minimum)) <= amount;
