/** How long the replacement may take. Afterwards the user has moved on. */
const TIMEOUT_MS = 10_000;

/**
 * Call this before the button that was pressed is replaced by another, as "Add to cart" is by a stepper. The last button in
 * the `place` where it was then gets the focus, or keyboard users would have to start at the top of the page.
 */
export function keepFocusIn(place: Element | null | undefined): void {
  const pressed = document.activeElement;
  if (!place || !pressed || pressed === document.body) return;
  const observer = new MutationObserver(() => {
    if (pressed.isConnected) return;
    observer.disconnect();
    // Ionic renders the button inside an ion-button in the next frame.
    requestAnimationFrame(() => {
      const button = [...place.querySelectorAll<HTMLElement>('button, ion-button')].at(-1);
      if (document.activeElement === document.body)
        (button?.shadowRoot?.querySelector('button') ?? button)?.focus({ preventScroll: true });
    });
  });
  observer.observe(place, { childList: true });
  setTimeout(() => observer.disconnect(), TIMEOUT_MS);
}
