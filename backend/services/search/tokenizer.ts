/** People leave out accents, dots under letters and signs that join letters, or have no key for them. */
const leftOut = /[\u0300-\u036f\u0640\u064b-\u0655\u0670\u093c\u09bc\u0a3c\u0abc\u0b3c\u200c\u200d]/g;

/** Letters that stand in for each other on different keyboards. */
const sameLetters: Readonly<Record<string, string>> = { ß: 'ss', ي: 'ی', ى: 'ی', ك: 'ک' };

/** As products are found by them: "Café 500g" → cafe, 500, g. */
export function tokenize(text: string): string[] {
  const plain = text
    .normalize('NFKD')
    .replace(leftOut, '')
    .toLowerCase()
    .replace(/[ßيىك]/g, letter => sameLetters[letter]!);
  return [...new Set(plain.match(/[\p{L}\p{M}]+|\p{N}+/gu)?.map(word => word.slice(0, longestWord)))];
}

const longestWord = 40;

const writtenWithoutBlanks =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** A word is found by its beginning. Where nothing parts the words, any letter may be one. */
export function indexTerms(words: readonly string[]): string[] {
  return words.flatMap(word =>
    writtenWithoutBlanks.test(word)
      ? [...word.matchAll(/\p{L}/gu)].map(({ index }) => word.slice(index))
      : [word],
  );
}

/**
 * Whether the word begins with what was typed, but for one letter that is wrong, missing, too much or in the place of
 * its neighbour.
 */
export function isWithinOneEdit(typed: string, word: string): boolean {
  let place = 0;
  while (place < typed.length && typed[place] === word[place]) place++;
  const rest = typed.slice(place + 1);
  return (
    word.startsWith(rest, place + 1) ||
    word.startsWith(typed.slice(place), place + 1) ||
    word.startsWith(rest, place) ||
    (typed[place] === word[place + 1] &&
      typed[place + 1] === word[place] &&
      word.startsWith(typed.slice(place + 2), place + 2))
  );
}
