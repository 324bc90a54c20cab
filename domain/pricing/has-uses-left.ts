/** Whether a customer can get a reward once more. If its limit is missing, nobody gets it. */
export const hasUsesLeft = (uses: number, perUser: number | null | undefined): boolean =>
  uses < (perUser ?? 0);
