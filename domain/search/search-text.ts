const MIN_LETTERS = 3;

/** Whether a text is worth a search while it is typed. One character can be a whole word in Chinese, Japanese and Korean. */
export const isSearchable = (text: string): boolean =>
  text.length >= MIN_LETTERS ||
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(text);
