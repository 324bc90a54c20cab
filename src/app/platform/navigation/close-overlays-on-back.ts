import { openOverlaySelector } from './restore-aria.ts';

type Close = () => void;
type Register = (priority: number, close: Close) => void;

/** Above the handlers that navigate, and below those of closable overlays and of the sign-in modal. */
const CLOSE_BUTTON_PRIORITY = 0.5;

/**
 * Makes the browser's back button close the top overlay, as the hardware back button does. Otherwise it would
 * navigate the page underneath.
 */
export function closeOverlaysOnBack(): void {
  document.addEventListener('ionBackButton', registerCloseButton);
  if (!('navigation' in window)) return;
  navigation.addEventListener('navigate', event => {
    const isBackButton = event.navigationType === 'traverse' && event.userInitiated && event.cancelable;
    if (!isBackButton || !document.querySelector(openOverlaySelector)) return;
    event.preventDefault();
    findTopBackHandler()?.();
  });
}

/** The button of a modal's header, or one that a modal without a header marks with this class. */
const closeButtonSelector = 'app-modal-header ion-button, ion-button.closes-modal';

/**
 * Ionic ignores the back button while an overlay is open that a tap beside it does not close, and the page underneath
 * would navigate. Such a modal is closed with its close button. An overlay without one stays open.
 */
function registerCloseButton(event: Event): void {
  const overlay = [...document.querySelectorAll(openOverlaySelector)].at(-1);
  const { register } = (event as CustomEvent<{ register: Register }>).detail;
  const close = () => overlay?.querySelector<HTMLElement>(closeButtonSelector)?.click();
  if (overlay) register(CLOSE_BUTTON_PRIORITY, close);
}

/** Returns the highest-priority back button handler. Overlays and menus rank above pages with a custom handler. */
function findTopBackHandler(): Close | undefined {
  const handlers: { priority: number; close: Close }[] = [];
  const register: Register = (priority, close) => handlers.push({ priority, close });
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  return handlers.filter(({ priority }) => priority > 0).sort((a, b) => b.priority - a.priority)[0]?.close;
}
