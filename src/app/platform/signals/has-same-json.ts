/** Compares data by content, so that a signal does not change when a refresh returns an equal copy. */
export const hasSameJson = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
