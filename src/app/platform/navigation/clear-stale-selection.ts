/** Ionic's among them, since the focus inside a shadow tree is told as that of its host. */
const fields = 'input, textarea, [contenteditable], ion-input, ion-textarea, ion-searchbar';

/**
 * A screen that goes leaves the caret of its fields behind, and taps on buttons do not move it. At every layout the
 * browser then seeks a place for it in all that stands before, which makes long lists slow.
 */
export function clearStaleSelection(): void {
  const drop = () => {
    if (document.activeElement?.matches(fields)) return;
    const selection = getSelection();
    // A caret without a place is told as 'None', though it is there.
    if (selection?.type !== 'Range') selection?.empty();
  };
  addEventListener('pointerdown', drop, { capture: true, passive: true });
}
