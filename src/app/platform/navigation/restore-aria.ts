const overlays = ['Modal', 'Alert', 'ActionSheet', 'Loading', 'Popover'];
/** Finds it while it is there. */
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
 * While something lies over the screens, Ionic keeps screen readers from them. It forgets to let them back when two
 * such things close at the same time.
 */
export function restoreAriaAfterOverlays(): void {
  const reveal = () => {
    if (document.querySelector(openOverlaySelector)) return;
    document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  };
  // The event comes before the overlay is gone.
  for (const overlay of overlays)
    document.addEventListener(`ion${overlay}DidDismiss`, () => setTimeout(reveal));
}
