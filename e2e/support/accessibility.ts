import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** Names the visible page and the overlay on top of it. */
const SCREEN_NAME = `(() => {
  const overlay = [...document.querySelectorAll('ion-menu.show-menu, :is(ion-modal, ion-alert, ion-action-sheet):not(.overlay-hidden)')].at(-1);
  const content = overlay?.querySelector('.ion-page') ?? overlay;
  return [location.pathname.split(';')[0], content?.localName].filter(Boolean).join(' > ');
})()`;

/** Includes shadow roots, where Ionic's buttons fade. Excludes spinners and skeletons, which never finish. */
const RUNNING_ANIMATIONS = `[document, ...[...document.querySelectorAll('*')].map(element => element.shadowRoot)]
  .flatMap(root => root?.getAnimations() ?? [])
  .filter(({ effect, playState }) => playState === 'running' && effect.getComputedTiming().endTime < 2000)`;

/** Text has no meaningful contrast while it fades in. Ionic renders a change one frame after Angular does. */
const ANIMATIONS_FINISHED = `new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  .then(() => Promise.allSettled(${RUNNING_ANIMATIONS}.map(({ finished }) => finished)))
  .then(() => {})`;

/** A tapped button, tab or item is tinted by its ripple, which on a busy machine outlasts the tap. */
const HAS_RIPPLE = `[...document.querySelectorAll('.ion-activatable')].some(element =>
  element.shadowRoot?.querySelector('ion-ripple-effect')?.shadowRoot?.querySelector('.ripple-effect'))`;

const IS_SETTLED = `!document.querySelector('#splash, ion-loading, ion-router-outlet > .ion-page-invisible')
  && !${HAS_RIPPLE} && !${RUNNING_ANIMATIONS}.length`;

/** The app cannot change the ARIA attributes inside Ionic's calendar. */
const EXCLUDED = ['ion-toast', 'ion-datetime'];

/** Each screen is checked once per test file, because a check takes about half a second. */
const checkedScreens = new Set<string>();
const violations = new WeakMap<Page, string[]>();

/** Runs axe-core on the current screen, and records its serious and critical violations for the end of the test. */
export async function checkAccessibility(page: Page): Promise<void> {
  if (page.url() === 'about:blank') return;
  const screen = await page.evaluate<string>(SCREEN_NAME);
  if (checkedScreens.has(screen)) return;
  const found = await findLastingViolations(page, screen);
  if (!found) return;
  checkedScreens.add(screen);
  violations.set(page, [...accessibilityViolations(page), ...found]);
}

/** Returns the current screen's serious and critical violations, or undefined if it is not at rest. */
export const findSeriousViolations = async (page: Page): Promise<string[] | undefined> =>
  findLastingViolations(page, await page.evaluate<string>(SCREEN_NAME));

/** axe-core reads the page over many frames, so content that arrives meanwhile can look like a violation. */
async function findLastingViolations(page: Page, screen: string): Promise<string[] | undefined> {
  const found = await findViolations(page, screen);
  return found?.length ? (await findViolations(page, screen))?.filter(entry => found.includes(entry)) : found;
}

/** Returns undefined if the screen is not at rest. */
async function findViolations(page: Page, screen: string): Promise<string[] | undefined> {
  await page.evaluate(ANIMATIONS_FINISHED);
  const isAtRest = () =>
    page.evaluate<boolean>(`${IS_SETTLED} && ${SCREEN_NAME} === ${JSON.stringify(screen)}`);
  if (!(await isAtRest())) return undefined;
  if (!(await page.evaluate(`'axe' in window`))) await page.evaluate(axe.source);
  const results = await page.evaluate<axe.Result[]>(
    `axe.run({ exclude: ${JSON.stringify(EXCLUDED)} }, { resultTypes: ['violations'], iframes: false }).then(({ violations }) => violations)`,
  );
  if (!(await isAtRest())) return undefined;
  return results
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes
        .slice(0, 3)
        .map(({ html, target }) => `${screen}: ${id} at ${target.join(' ')}: ${html.slice(0, 200)}`),
    );
}

export const accessibilityViolations = (page: Page): readonly string[] => violations.get(page) ?? [];
