/** Lets the arrow keys enter a list that has just opened. Ionic focuses an option while the list is still hidden, in vain. */
export function focusOptionsOnArrowKeys(): void {
  addEventListener('keydown', ({ key }) => {
    if (/^Arrow/.test(key))
      document.querySelector<HTMLElement>('.select-popover:focus ion-radio[tabindex="0"]')?.focus();
  });
}
