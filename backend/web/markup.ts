/** Text that is safe to put into a page as it is. */
export class Markup {
  readonly text: string;

  constructor(text: string) {
    this.text = text;
  }
}

type Part = Markup | string | number | readonly Markup[];

/** Builds pages; every text put into one is shown as text, whatever stands in it. */
export const markup = (page: TemplateStringsArray, ...parts: readonly Part[]): Markup =>
  new Markup(page.reduce((whole, next, index) => whole + shown(parts[index - 1]!) + next));

function shown(part: Part): string {
  if (part instanceof Markup) return part.text;
  if (typeof part === 'object') return part.map(shown).join('');
  return String(part).replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);
}
