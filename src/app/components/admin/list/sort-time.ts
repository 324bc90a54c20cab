const STEP_MS = 5 * 60_000;

/** Returns the `sortedAt` that puts a row between its new neighbors in a list sorted newest first. */
export function calculateSortTime(above: Date | undefined, below: Date | undefined): Date {
  if (above && below) return new Date(Math.floor((above.getTime() + below.getTime()) / 2));
  if (above) return new Date(above.getTime() - STEP_MS);
  return new Date((below?.getTime() ?? Date.now()) + STEP_MS);
}
