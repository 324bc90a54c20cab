/*
 * Taps on the startup snapshot. The page that replaces it can differ: until the cart has loaded, a product's stepper is an
 * "add" button. So a tap on one of a product's buttons is stored with the product and the button's label, and carried out
 * once that button is there.
 */

/** The element whose buttons belong to the product that the attribute names. */
const PRODUCT = '[data-product]';

/** A button of a product, as it is stored in the data attributes of its area on the snapshot. */
type ProductButton = { product: string; label: string };
export type SnapshotTap = { x: number; y: number } & Partial<ProductButton>;

/** After this long, the user no longer expects a tap to have an effect. */
const MAX_WAIT_MS = 15_000;
const POLL_INTERVAL_MS = 50;

const labelOf = (button: Element) => button.ariaLabel ?? button.textContent.trim();

/** Returns what identifies the element if it is a button of a product. */
export function identifyButton(element: Element): ProductButton | undefined {
  const product = element.matches('button') && element.closest<HTMLElement>(PRODUCT)?.dataset['product'];
  return product ? { product, label: labelOf(element) } : undefined;
}

/** Repeats the taps on products' buttons, and of all others the last, whose target is found by its position. */
export async function replayTaps(taps: readonly SnapshotTap[]): Promise<void> {
  const last = taps.at(-1);
  const target = last && !last.product && document.elementFromPoint(last.x, last.y);
  if (target instanceof HTMLElement) target.click();
  for (const { product, label } of taps) {
    if (product) (await waitForButton(product, label))?.click();
  }
}

/** Resolves to undefined if the product no longer has this button, for example because it was sold out meanwhile. */
async function waitForButton(product: string, label?: string): Promise<HTMLElement | undefined> {
  for (let waited = 0; waited < MAX_WAIT_MS; waited += POLL_INTERVAL_MS) {
    // Also gives the page time to show the result of the previous tap.
    await new Promise(resolve => setTimeout(resolve, POLL_INTERVAL_MS));
    const buttons = [
      ...document.querySelectorAll<HTMLElement>(`[data-product="${CSS.escape(product)}"] button`),
    ];
    const button = buttons.find(button => labelOf(button) === label);
    if (button || (buttons.length && !buttons.some(({ ariaBusy }) => ariaBusy))) return button;
  }
  return undefined;
}
