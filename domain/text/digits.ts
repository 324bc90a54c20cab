/**
 * Returns the digits of a string as ASCII, from any script: Arabic and Hindi keyboards produce their own. Unicode
 * encodes each script's digits as a run of ten, so a digit's value is its offset in the run modulo 10.
 */
export function extractDigits(text: string): string {
  const digits = text.match(/\p{Nd}/gu) ?? [];
  return digits.map(digitValue).join('');
}

/** Replaces the digits of other scripts, and keeps everything else. */
export const toLatinDigits = (text: string): string => text.replaceAll(/\p{Nd}/gu, extractDigits);

function digitValue(digit: string): number {
  const code = digit.codePointAt(0)!;
  let zero = code;
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return (code - zero) % 10;
}
