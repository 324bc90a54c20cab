/** Text that is safe to put into a page as it is. */
export class SafeHtml {
  readonly text: string;

  constructor(text: string) {
    this.text = text;
  }
}

type Part = SafeHtml | string | number | readonly SafeHtml[];

/** Builds pages; every text put into one is shown as text, whatever stands in it. */
export const markup = (page: TemplateStringsArray, ...parts: readonly Part[]): SafeHtml =>
  new SafeHtml(page.reduce((whole, next, index) => whole + shown(parts[index - 1]!) + next));

function shown(part: Part): string {
  if (part instanceof SafeHtml) return part.text;
  if (typeof part === 'object') return part.map(shown).join('');
  return String(part).replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);
}
