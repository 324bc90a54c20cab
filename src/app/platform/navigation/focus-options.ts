/** Lets the arrow keys enter a list that has just opened. Ionic tries to focus an option too early, while the list is hidden. */
export function focusOptionsOnArrowKeys(): void {
  addEventListener('keydown', ({ key }) => {
    if (/^Arrow/.test(key))
      document.querySelector<HTMLElement>('.select-popover:focus ion-radio[tabindex="0"]')?.focus();
  });
}
