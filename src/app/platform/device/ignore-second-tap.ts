/** Milliseconds in which two taps on one place are a single one to whoever makes them. */
const doubleTap = 400;

/** After a tap that puts another button in the place of the first: the second of two quick taps must not hit it. */
export function ignoreSecondTap(): void {
  const swallow = (tap: MouseEvent) => {
    if (tap.detail > 1) tap.stopPropagation();
  };
  addEventListener('click', swallow, { capture: true });
  setTimeout(() => removeEventListener('click', swallow, { capture: true }), doubleTap);
}
