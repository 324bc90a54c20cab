import { openOverlaySelector } from './restore-aria.ts';

type Close = () => void;

/**
 * Makes the browser's back button close the top overlay, as the hardware back button does. Otherwise it would
 * navigate the page underneath.
 */
export function closeOverlaysOnBack(): void {
  if (!('navigation' in window)) return;
  navigation.addEventListener('navigate', event => {
    const isBackButton = event.navigationType === 'traverse' && event.userInitiated && event.cancelable;
    if (!isBackButton || !document.querySelector(openOverlaySelector)) return;
    event.preventDefault();
    findTopBackHandler()?.();
  });
}

/** Returns the highest-priority back button handler. Overlays and menus rank above pages with a custom handler. */
function findTopBackHandler(): Close | undefined {
  const handlers: { priority: number; close: Close }[] = [];
  const register = (priority: number, close: Close) => handlers.push({ priority, close });
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  return handlers.filter(({ priority }) => priority > 0).sort((a, b) => b.priority - a.priority)[0]?.close;
}
