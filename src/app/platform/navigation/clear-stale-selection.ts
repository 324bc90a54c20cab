/** Includes Ionic's inputs, because `activeElement` is the host when the focus is inside a shadow tree. */
const fields = 'input, textarea, [contenteditable], ion-input, ion-textarea, ion-searchbar';

/**
 * A closed page leaves its inputs' caret behind, and tapping a button does not move it. On every layout the browser
 * then searches the preceding content for a caret position, which makes long lists slow.
 */
export function clearStaleSelection(): void {
  const drop = () => {
    if (document.activeElement?.matches(fields)) return;
    const selection = getSelection();
    // A detached caret still exists, although its type is reported as 'None'.
    if (selection?.type !== 'Range') selection?.empty();
  };
  addEventListener('pointerdown', drop, { capture: true, passive: true });
}
