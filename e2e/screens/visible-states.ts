import type { Page } from 'playwright-core';
import sharp from 'sharp';

/** Room for an outline around a control. */
const MARGIN_PX = 6;

/** A difference in brightness that is easily seen, and the number of pixels that make a mark. */
const MIN_CONTRAST = 60;
const MIN_PIXELS = 30;

/**
 * Runs in the browser. Prepares the checks for one control of each kind, because controls of the same kind share their styles.
 * `changes` has two functions for each: one changes the control's state without telling the app, the other restores it.
 * Returns the names of the checks, and the kinds of control that the keyboard does not reach.
 */
const PREPARE_CHECKS = String.raw`checked => {
  const parentOf = element => element.assignedSlot ?? element.parentElement ?? element.getRootNode().host;
  const closest = (element, matches) => {
    while (element && !matches(element)) element = parentOf(element);
    return element;
  };
  const descendants = root =>
    [...root.querySelectorAll('*')].flatMap(element => [
      element,
      ...(element.shadowRoot ? descendants(element.shadowRoot) : []),
    ]);
  /** A link without a target cannot get the focus, whatever its tabIndex. */
  const isTabStop = element => element.tabIndex >= 0 && !element.matches('a:not([href])');
  // A dialog or menu takes the focus when it opens, but is no control. Within a frame, its own document shows the focus.
  const notChecked = ':disabled, [aria-disabled=true], [role=alertdialog], [role=dialog], ion-menu, iframe';
  const isFocusable = element => isTabStop(element) && !element.matches(notChecked);

  const kindOf = element => {
    const { host } = element.getRootNode();
    if (host && host.localName !== 'ion-datetime') return kindOf(host);
    const owner = closest(element, ({ localName }) => /^(app-|ion-(alert|action-sheet|popover|datetime)$)/.test(localName));
    const role = [...element.classList].find(name => name.includes('-role-')) ?? '';
    return [owner.localName, element.localName, role].filter(Boolean).join(' ');
  };

  /** Scrolls to the element. A page behind a dialog is visible too, but its center belongs to another element. */
  const isOnTop = element => {
    if (!element.checkVisibility({ visibilityProperty: true })) return false;
    element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
    const { left, top, width, height } = element.getBoundingClientRect();
    const hit = document.elementFromPoint(left + width / 2, top + height / 2);
    return !!(closest(hit, parent => parent === element) ?? closest(element, parent => parent === hit));
  };

  /** In a group, the arrow keys lead from one control to the others. */
  const isReachable = element =>
    [element, ...descendants(element.shadowRoot ?? element)].some(isTabStop) ||
    !!element.closest('ion-radio-group')?.querySelector('[tabindex="0"]');

  const flipClass = name => element => element.classList.toggle(name);
  const flipAttribute = name => element =>
    element.setAttribute(name, element.getAttribute(name) === 'true' ? 'false' : 'true');
  const flipChecked = element => (element.checked = !element.checked);
  const flips = {
    'ion-toggle, ion-checkbox, input[type=checkbox], input[type=radio]': flipChecked,
    'ion-radio:not(ion-select-popover *)': flipClass('radio-checked'),
    // In a list of options, which hides the radio buttons.
    'ion-select-popover ion-item': flipClass('item-radio-checked'),
    'ion-segment-button': flipClass('segment-button-checked'),
    'ion-tab-button': flipClass('tab-selected'),
    // An ion-button shows its state with another icon.
    '[aria-pressed]:not(.button-native)': flipAttribute('aria-pressed'),
    '[role=radio]:not(ion-radio)': flipAttribute('aria-checked'),
    // In Ionic's calendar, whose parts the theme styles.
    '.calendar-day': element => element.part.toggle('active'),
  };

  const elements = descendants(document);
  const checks = [
    ...Object.entries(flips).flatMap(([selector, flip]) =>
      elements.filter(element => element.matches(selector)).map(element => ({
        problem: 'looks the same when it is chosen',
        element,
        box: element.labels?.[0] ?? element,
        changes: [() => flip(element), () => flip(element)],
      })),
    ),
    ...elements.filter(isFocusable).map(element => ({
      problem: 'looks the same with the focus',
      element,
      box: element,
      changes: [() => element.focus({ preventScroll: true }), () => element.blur()],
    })),
  ];
  const seen = new Set(checked);
  window.visibleStateChecks = checks.filter(check => {
    check.name = kindOf(check.element) + ' ' + check.problem;
    return !seen.has(check.name) && isOnTop(check.box) && seen.add(check.name);
  });
  const unreachable = elements.filter(
    element => element.matches('.ion-activatable') && !isReachable(element) && isOnTop(element),
  );
  return { names: visibleStateChecks.map(({ name }) => name), unreachable: [...new Set(unreachable.map(kindOf))] };
}`;

/** Runs in the browser. Returns the area of a control, with room for an outline. */
const LOCATE = `({ box }) => {
  box.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
  const { left, top, right, bottom } = box.getBoundingClientRect();
  const [x, y] = [Math.max(0, left - ${MARGIN_PX}), Math.max(0, top - ${MARGIN_PX})];
  return {
    x,
    y,
    width: Math.max(1, Math.min(innerWidth, right + ${MARGIN_PX}) - x),
    height: Math.max(1, Math.min(innerHeight, bottom + ${MARGIN_PX}) - y),
  };
}`;

const NEXT_FRAME = `new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))`;

/** Compares pictures of a control before and after its state changes, and restores the state. */
async function isChangeVisible(page: Page, check: string): Promise<boolean> {
  const clip = await page.evaluate<{ x: number; y: number; width: number; height: number }>(
    `(${LOCATE})(${check})`,
  );
  const takePicture = async () => {
    await page.evaluate(NEXT_FRAME);
    return sharp(await page.screenshot({ clip, animations: 'disabled' }))
      .greyscale()
      .raw()
      .toBuffer();
  };
  const before = await takePicture();
  await page.evaluate(`void ${check}.changes[0]()`);
  const after = await takePicture();
  await page.evaluate(`void ${check}.changes[1]()`);
  return before.filter((value, pixel) => Math.abs(value - after[pixel]!) > MIN_CONTRAST).length >= MIN_PIXELS;
}

const alreadyChecked = new Set<string>();

/**
 * Finds controls that the keyboard does not reach, and those that look the same whether or not they are chosen or have the
 * focus. Compares pictures of both states in a contrast theme, which removes the colors that a screen usually relies on.
 */
export async function findInvisibleStates(page: Page): Promise<string[]> {
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' });
  // Browsers and Ionic show the focus only to those who use the keyboard.
  await page.keyboard.press('Tab');
  await page.evaluate(`document.activeElement.blur()`);
  const { names, unreachable } = await page.evaluate<{ names: string[]; unreachable: string[] }>(
    `(${PREPARE_CHECKS})(${JSON.stringify([...alreadyChecked])})`,
  );
  const problems = unreachable.map(kind => `${kind} cannot be reached with the keyboard`);
  for (const [index, name] of names.entries()) {
    const check = `visibleStateChecks[${index}]`;
    // A carousel may have moved on in the meantime. With reduced motion, it does so only once.
    if (!(await isChangeVisible(page, check)) && !(await isChangeVisible(page, check))) problems.push(name);
    alreadyChecked.add(name);
  }
  await page.emulateMedia({ forcedColors: 'none', reducedMotion: 'no-preference' });
  return problems;
}
