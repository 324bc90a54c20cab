/** Reads a number that a form or an import can have left as a text. Undefined if there is none. */
export function readNumber(stored: string | number | null | undefined): number | undefined {
  const number = Number.parseFloat(String(stored));
  return Number.isNaN(number) ? undefined : number;
}
