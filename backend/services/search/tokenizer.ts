/** Accents, nuktas and joining characters, which users often omit or cannot type. */
const ignoredMarks = /[\u0300-\u036f\u064b-\u0655\u0670\u093c\u09bc\u0a3c\u0abc\u0b3c]|\u0640|\u200c|\u200d/g;

/** Letters that are typed interchangeably on different keyboard layouts. */
const equivalentLetters: Readonly<Record<string, string>> = { ß: 'ss', ي: 'ی', ى: 'ی', ك: 'ک' };

/** Splits a text into unique, normalized search words: "Café 500g" → cafe, 500, g. */
export function tokenize(text: string): string[] {
  const normalized = text
    .normalize('NFKD')
    .replace(ignoredMarks, '')
    .toLowerCase()
    .replace(/[ßيىك]/g, letter => equivalentLetters[letter]!);
  return [
    ...new Set(normalized.match(/[\p{L}\p{M}]+|\p{N}+/gu)?.map(word => word.slice(0, MAX_WORD_LENGTH))),
  ];
}

const MAX_WORD_LENGTH = 40;

const scriptsWithoutSpaces =
  /[\p{Script=Hangul}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** The first letter of each Korean syllable, which are separate letters after the normalization, or any other letter. */
const wordStarts = /[\u1100-\u1112]|(?!\p{Script=Hangul})\p{L}/gu;

/**
 * Words are matched by prefix. In scripts without spaces any letter can start a word, so every suffix is indexed. Korean
 * has spaces, but they are optional within compounds.
 */
export function indexTerms(words: readonly string[]): string[] {
  return words.flatMap(word =>
    scriptsWithoutSpaces.test(word)
      ? [...word.matchAll(wordStarts)].map(({ index }) => word.slice(index))
      : [word],
  );
}
