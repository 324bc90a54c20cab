/** A run of plain text, or a link if it has an `href`. */
interface TextSegment {
  text: string;
  href?: string;
}

/** Excludes scripts without spaces between words, in which a sentence can go on right after an address. */
const SPACED = String.raw`(?![\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}\p{scx=Hangul}\p{scx=Thai}])`;
const LETTERS = String.raw`\p{L}\p{M}\d_`;

/** An address with a scheme, or one that starts with "www.". Closing punctuation is not part of it. */
const ADDRESS = new RegExp(
  String.raw`((?:\b(?:https?|ftp)://|(?<!/)www\.)` +
    String.raw`(?:${SPACED}[-${LETTERS}+&@#/%?=~|!:,.;])*${SPACED}[-${LETTERS}+&@#/%=~|])`,
  'iu',
);

/** Splits a text at its web addresses. The result is data, not markup, so a message can never inject HTML. */
export function splitLinks(text: string): TextSegment[] {
  return text
    .split(ADDRESS)
    .map((part, index): TextSegment => {
      if (index % 2 === 0) return { text: part };
      return { text: part, href: /^www\./i.test(part) ? `http://${part}` : part };
    })
    .filter(segment => segment.text);
}
