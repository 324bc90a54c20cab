import { openOverlaySelector } from './restore-aria.ts';

type Close = () => void;

/**
 * A phone's own back key first closes what lies over the screen. The one of a browser would turn the page below it; so
 * it is answered in the same way.
 */
export function closeByBackKey(): void {
  if (!('navigation' in window)) return;
  navigation.addEventListener('navigate', event => {
    const isKey = event.navigationType === 'traverse' && event.userInitiated && event.cancelable;
    if (!isKey || !document.querySelector(openOverlaySelector)) return;
    event.preventDefault();
    whatClosesFirst()?.();
  });
}

/** Ionic's overlays and menus answer to this event, and screens with a way back of their own after them. */
function whatClosesFirst(): Close | undefined {
  const answers: { priority: number; close: Close }[] = [];
  const register = (priority: number, close: Close) => answers.push({ priority, close });
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  return answers.filter(({ priority }) => priority > 0).sort((a, b) => b.priority - a.priority)[0]?.close;
}
