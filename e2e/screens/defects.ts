import type { Page } from 'playwright-core';

/** Runs in the browser on the page's element. Returns a description of each defect. */
const FIND_DEFECTS = String.raw`screen => {
  const descendants = root =>
    [...root.querySelectorAll('*')].flatMap(element => [
      element,
      ...(element.shadowRoot ? descendants(element.shadowRoot) : []),
    ]);
  const parentOf = element => element.assignedSlot ?? element.parentElement ?? element.getRootNode().host;
  const describe = element => element.cloneNode().outerHTML.slice(0, 120);
  const visible = descendants(screen).filter(element => element.checkVisibility({ visibilityProperty: true }));

  const texts = visible.flatMap(element => [
    ...[...element.childNodes].filter(node => node.nodeType === Node.TEXT_NODE).map(node => node.data),
    ...['ariaLabel', 'placeholder', 'title', 'alt'].map(name => element[name]).filter(text => typeof text === 'string'),
  ]);
  const rawText = /\b[A-Z][A-Z_]+\.[A-Za-z][a-z_]+\w*|\bundefined\b|\bNaN\b|\[object |Invalid Date|\{\{/;

  // A carousel may be wider than the window. The page's own scroll area must not be.
  const isInClippedBox = element => {
    for (let parent = parentOf(element); parent && parent !== screen; parent = parentOf(parent)) {
      if (parent.matches('.inner-scroll, ion-content, .ion-page, ion-toolbar, .toolbar-container')) continue;
      if (getComputedStyle(parent).overflowX !== 'visible') return true;
    }
    return false;
  };
  const overflows = element => {
    const { left, right, width } = element.getBoundingClientRect();
    return width > 1 && (left < -1 || right > innerWidth + 1) && !isInClippedBox(element);
  };

  const isInView = element => {
    const { top, bottom, left, right } = element.getBoundingClientRect();
    return top < innerHeight && bottom > 0 && left < innerWidth && right > 0;
  };
  const isLoading = element =>
    element.matches('ion-spinner, ion-skeleton-text, app-loading-state > *, [aria-busy=true]') &&
    !element.closest('ion-refresher') &&
    isInView(element);

  // A tap would hit the other control. What lies under the header or the footer can be scrolled into reach.
  const CONTROLS = 'button, a[href], input, select, textarea, ion-toggle, ion-checkbox, ion-radio';
  const withParents = element => (element ? [element, ...withParents(parentOf(element))] : []);
  const hitAt = (x, y, root = document) => {
    const hit = root.elementFromPoint(x, y);
    return (hit?.shadowRoot && hit.shadowRoot !== root && hitAt(x, y, hit.shadowRoot)) || hit;
  };
  const findCover = control => {
    const { left, top, width, height } = control.getBoundingClientRect();
    const hit = withParents(hitAt(left + width / 2, top + height / 2));
    const cover = hit.find(element => element.matches?.(CONTROLS));
    const isReachable = !cover || hit.includes(control) || withParents(control).includes(cover);
    return isReachable || hit.some(element => element.matches?.('ion-footer, ion-header, ion-tab-bar')) ? undefined : cover;
  };
  const covered = visible
    .filter(element => element.matches(CONTROLS) && isInView(element))
    .map(element => [element, findCover(element)])
    .filter(([, cover]) => cover);

  return [
    ...covered.map(([control, cover]) => 'covered by ' + describe(cover) + ': ' + describe(control)),
    ...texts.filter(text => rawText.test(text)).map(text => 'raw text: ' + text.trim()),
    ...visible.filter(overflows).slice(0, 3).map(element => 'wider than the window: ' + describe(element)),
    ...visible.filter(isLoading).slice(0, 1).map(element => 'not loaded: ' + describe(element)),
    ...visible
      .filter(element => element.localName === 'img' && element.src && !element.naturalWidth && isInView(element))
      .map(element => 'image not loaded: ' + element.src),
    ...[...document.querySelectorAll('ion-loading, ion-alert')]
      .filter(overlay => overlay.checkVisibility())
      .map(overlay => 'covered by ' + overlay.localName + ': ' + overlay.innerText),
  ];
}`;

/**
 * Finds raw label keys, unfinished or failed loading, broken images, controls that cover each other, and content that is wider than
 * the window.
 */
export const findDefects = (page: Page, selector: string): Promise<string[]> =>
  page.evaluate(`(${FIND_DEFECTS})([...document.querySelectorAll('${selector}')].at(-1))`);
