/**
 * The digits of a text, whatever script they are written in: keyboards for Arabic or Hindi give their own. Each script
 * has its ten in one row, and no two rows touch but at a ten.
 */
export function digitsOf(text: string): string {
  const digits = text.match(/\p{Nd}/gu) ?? [];
  return digits.map(valueOf).join('');
}

function valueOf(digit: string): number {
  const code = digit.codePointAt(0)!;
  let zero = code;
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return (code - zero) % 10;
}
