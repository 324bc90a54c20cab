import type { BrowserContext } from 'playwright-core';

const COVER_OPENING_OVERLAYS = `
  for (const overlay of ['Modal', 'Alert', 'ActionSheet'])
    addEventListener('ion' + overlay + 'WillPresent', ({ target }) => {
      const cover = document.body.appendChild(document.createElement('div'));
      cover.style.cssText = 'position: fixed; inset: 0; z-index: 100000';
      for (const end of ['DidPresent', 'DidDismiss']) target.addEventListener('ion' + overlay + end, () => cover.remove());
    }, { capture: true });`;

/**
 * The app ignores taps while an overlay opens. On a busy machine its animation stalls, so Playwright takes it for
 * finished and clicks too early. Covering the page until the overlay is open makes Playwright wait.
 */
export async function delayClicksWhileOverlaysOpen(context: BrowserContext): Promise<void> {
  await context.addInitScript(COVER_OPENING_OVERLAYS);
}
