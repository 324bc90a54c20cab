import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** Names the visible page and the overlay on top of it. */
const SCREEN_NAME = `(() => {
  const overlay = [...document.querySelectorAll('ion-menu.show-menu, :is(ion-modal, ion-alert, ion-action-sheet):not(.overlay-hidden)')].at(-1);
  const content = overlay?.querySelector('.ion-page') ?? overlay;
  return [location.pathname.split(';')[0], content?.localName].filter(Boolean).join(' > ');
})()`;

/** Text has no meaningful contrast while it fades in. Spinners and skeletons never finish. */
const ANIMATIONS_FINISHED = `Promise.allSettled(
  document.getAnimations()
    .filter(({ effect, playState }) => playState === 'running' && effect.getComputedTiming().endTime < 2000)
    .map(({ finished }) => finished),
).then(() => {})`;

const IS_SETTLED = `!document.querySelector('#splash, ion-loading, ion-router-outlet > .ion-page-invisible')
  && !document.getAnimations().some(({ effect, playState }) => playState === 'running' && effect.getComputedTiming().endTime < 2000)`;

/** Each screen is checked once per test file, because a check takes about half a second. */
const checkedScreens = new Set<string>();
const violations = new WeakMap<Page, string[]>();

/** Runs axe-core on the current screen, and records its serious and critical violations for the end of the test. */
export async function checkAccessibility(page: Page): Promise<void> {
  if (page.url() === 'about:blank') return;
  const screen = await page.evaluate<string>(SCREEN_NAME);
  if (checkedScreens.has(screen)) return;
  await page.evaluate(ANIMATIONS_FINISHED);
  const isAtRest = () =>
    page.evaluate<boolean>(`${IS_SETTLED} && ${SCREEN_NAME} === ${JSON.stringify(screen)}`);
  if (!(await isAtRest())) return;
  if (!(await page.evaluate(`'axe' in window`))) await page.evaluate(axe.source);
  const results = await page.evaluate<axe.Result[]>(
    `axe.run({ exclude: ['ion-toast'] }, { resultTypes: ['violations'], iframes: false }).then(({ violations }) => violations)`,
  );
  // The results of a screen that began to change during the check describe neither state.
  if (!(await isAtRest())) return;
  checkedScreens.add(screen);
  const found = results
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes
        .slice(0, 3)
        .map(({ html, target }) => `${screen}: ${id} at ${target.join(' ')}: ${html.slice(0, 200)}`),
    );
  violations.set(page, [...accessibilityViolations(page), ...found]);
}

export const accessibilityViolations = (page: Page): readonly string[] => violations.get(page) ?? [];
