/** A run of plain text, or a link if it has an `href`. */
interface TextSegment {
  text: string;
  href?: string;
}

/** An address with a scheme, or one that starts with "www.". Closing punctuation is not part of it. */
const ADDRESS = /(\b(?:https?|ftp):\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]|(?<!\/)www\.\S*\w)/i;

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
