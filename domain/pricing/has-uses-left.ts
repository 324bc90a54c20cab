/** Whether a customer can get a reward once more. One whose limit is missing is for nobody, and not without a limit. */
export const hasUsesLeft = (uses: number, perUser: number | null | undefined): boolean =>
  uses < (perUser ?? 0);
