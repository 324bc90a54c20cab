/** Two taps within this time count as a double tap. */
const DOUBLE_TAP_MS = 400;

/** Call after a tap that replaces its button with another, so that a double tap does not hit the new button. */
export function ignoreSecondTap(): void {
  const swallow = (tap: MouseEvent) => {
    if (tap.detail > 1) tap.stopPropagation();
  };
  addEventListener('click', swallow, { capture: true });
  setTimeout(() => removeEventListener('click', swallow, { capture: true }), DOUBLE_TAP_MS);
}
