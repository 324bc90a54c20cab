/** Reads a stored balance. An import can leave a text, to which an amount would be appended: "100" and 5 would make 1005. */
export const readBalance = (stored: number | null | undefined): number => Number(stored ?? 0);
