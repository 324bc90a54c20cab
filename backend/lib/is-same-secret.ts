import { timingSafeEqual } from 'node:crypto';

/** Takes the same time whatever is wrong, so that the right text cannot be guessed character by character. */
export function isSameSecret(actual: string, expected: string): boolean {
  const [a, b] = [Buffer.from(actual), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
