/**
 * Returns whether `word` starts with `typed`, allowing one substituted, missing, extra or transposed
 * letter.
 */
export function isWithinOneEdit(typed: string, word: string): boolean {
  let index = 0;
  while (index < typed.length && typed[index] === word[index]) index++;
  const rest = typed.slice(index + 1);
  return (
    word.startsWith(rest, index + 1) ||
    word.startsWith(typed.slice(index), index + 1) ||
    word.startsWith(rest, index) ||
    (typed[index] === word[index + 1] &&
      typed[index + 1] === word[index] &&
      word.startsWith(typed.slice(index + 2), index + 2))
  );
}

/** Returns whether two names differ by a typing mistake in one letter. */
export const isOneLetterOff = (name: string, other: string): boolean =>
  isWithinOneEdit(name, other) && isWithinOneEdit(other, name); // each alone also accepts a longer word
