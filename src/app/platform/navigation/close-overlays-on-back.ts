import { openOverlaySelector, overlays } from './restore-aria.ts';

type Close = () => void;
type Register = (priority: number, close: Close) => void;

/** Above the handlers that navigate, and below those of closable overlays and of the sign-in modal. */
const CLOSE_BUTTON_PRIORITY = 0.5;

/** Where the key of the history entry that `keepBackButtonInApp` has added is stored. It has to outlast a reload. */
const ADDED_ENTRY = 'addedHistoryEntry';

/**
 * Makes the browser's back button close the top overlay, as the hardware back button does. Otherwise it would
 * navigate the page underneath.
 */
export function closeOverlaysOnBack(): void {
  document.addEventListener('ionBackButton', registerCloseButton);
  if (!('navigation' in window)) return;
  for (const event of ['ionWillOpen' /* the side menu */, ...overlays.map(name => `ion${name}WillPresent`)])
    document.addEventListener(event, keepBackButtonInApp);
  navigation.addEventListener('navigate', event => {
    const isBackButton = event.navigationType === 'traverse' && event.userInitiated && event.cancelable;
    if (!isBackButton || !document.querySelector(openOverlaySelector)) return;
    event.preventDefault();
    findTopBackHandler()?.();
  });
  navigation.addEventListener('currententrychange', ({ from, navigationType }) => {
    const isStepBack = navigationType === 'traverse' && navigation.currentEntry!.index < from.index;
    // Both entries show the same page, so one press has to pass both.
    if (isStepBack && from.key === sessionStorage.getItem(ADDED_ENTRY)) history.back();
  });
}

/**
 * An app can only cancel steps within its own document, so on the first page the back button would leave the app. This adds a
 * second history entry for that page. It runs whenever an overlay opens. Call it before one that has to load first.
 */
export function keepBackButtonInApp(): void {
  // Without a recent tap, the browser would skip the entry.
  if (!('navigation' in window) || !navigator.userActivation.isActive) return;
  const { currentEntry } = navigation;
  if (!currentEntry || navigation.entries()[currentEntry.index - 1]?.sameDocument) return;
  history.pushState(history.state, '');
  sessionStorage.setItem(ADDED_ENTRY, navigation.currentEntry!.key);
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
  const close = () =>
    overlay?.matches('ion-menu')
      ? void closeAfterMoving(overlay as HTMLIonMenuElement)
      : overlay?.querySelector<HTMLElement>(closeButtonSelector)?.click();
  if (overlay) register(CLOSE_BUTTON_PRIORITY, close);
}

/** Ionic closes an open menu, but ignores the back button while the menu still slides in. */
async function closeAfterMoving(menu: HTMLIonMenuElement): Promise<void> {
  await new Promise(resolve => {
    for (const event of ['ionDidOpen', 'ionDidClose']) menu.addEventListener(event, resolve, { once: true });
  });
  await menu.close();
}

/** Returns the highest-priority back button handler. Overlays and menus rank above pages with a custom handler. */
function findTopBackHandler(): Close | undefined {
  const handlers: { priority: number; close: Close }[] = [];
  const register: Register = (priority, close) => handlers.push({ priority, close });
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  return handlers.filter(({ priority }) => priority > 0).sort((a, b) => b.priority - a.priority)[0]?.close;
}
