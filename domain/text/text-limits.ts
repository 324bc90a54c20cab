/** The most characters that staff can store in a plain text field, such as a name or an address. */
export const MAX_TEXT_LENGTH = 1000;
/** The most characters of HTML in a formatted text, such as a description or the shop's terms. */
export const MAX_RICH_TEXT_LENGTH = 100_000;
