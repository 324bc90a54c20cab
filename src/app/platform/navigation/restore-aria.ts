/** As in the names of their events: `ionModalWillPresent`. */
export const overlays = ['Modal', 'Alert', 'ActionSheet', 'Loading', 'Popover'];
/** Matches any open overlay or menu. */
export const openOverlaySelector = [
  'ion-modal',
  'ion-alert',
  'ion-action-sheet',
  'ion-loading',
  'ion-popover',
]
  .map(overlay => `${overlay}:not(.overlay-hidden)`)
  .concat('ion-menu.show-menu')
  .join();

/**
 * Ionic sets aria-hidden on the pages while an overlay is open, and fails to remove it when two overlays close at the
 * same time. This removes it once no overlay is left.
 */
export function restoreAriaAfterOverlays(): void {
  const reveal = () => {
    if (document.querySelector(openOverlaySelector)) return;
    document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  };
  // The event fires before the overlay is removed.
  for (const overlay of overlays)
    document.addEventListener(`ion${overlay}DidDismiss`, () => setTimeout(reveal));
}
