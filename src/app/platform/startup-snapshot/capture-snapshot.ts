import { identifyButton } from './snapshot-taps.ts';

/*
 * Captures a page as absolutely positioned boxes, images and text lines, which render without the app or its styles.
 */

const styles = `
  .snapshot { position: absolute; inset: 0; overflow: hidden; }
  .snapshot > * { position: absolute; box-sizing: border-box; white-space: pre; }
  .snapshot svg { display: block; inline-size: 100%; block-size: 100%; fill: currentcolor; stroke: currentcolor; }
  .snapshot .ionicon-fill-none { fill: none; }
  .snapshot .ionicon-stroke-width { stroke-width: 32px; }
`;

/** Returns the visible part of the page as self-contained HTML. */
export function captureSnapshot(page: Element): string {
  // In a document of its own, no picture loads. While the app is being closed, the browser would request each again, and the
  // next start would wait for the responses.
  const container = document.implementation.createHTMLDocument().createElement('div');
  container.className = 'snapshot';
  container.ariaHidden = 'true';
  draw(page, { rect: new DOMRect(0, 0, innerWidth, innerHeight), radius: '0px' }, container);
  return `${preloadFonts()}<style>${styles}</style>${container.outerHTML}`;
}

/** Otherwise, the browser would first lay out the text in another font, which takes a phone 30 ms. */
function preloadFonts(): string {
  const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // A release can replace a font. The earlier snapshot has then asked for a file that is gone.
  const loaded = requests.filter(
    ({ name, responseStatus }) => name.endsWith('.woff2') && !(responseStatus >= 400),
  );
  return loaded
    .map(({ name: href }) => {
      const link = Object.assign(document.createElement('link'), { rel: 'preload', as: 'font', href });
      link.crossOrigin = ''; // as for every font
      return link.outerHTML;
    })
    .join('');
}

/** The clipping region that an element's ancestors impose on it. */
interface Clip {
  rect: DOMRect;
  radius: string;
}

function draw(node: Node, clip: Clip, container: HTMLElement): void {
  if (node instanceof Text) return drawText(node, clip, container);
  if (!(node instanceof Element)) return;
  const style = getComputedStyle(node);
  if (style.display === 'none' || style.opacity === '0') return;
  const box = node.getBoundingClientRect();
  const isZeroSize = !box.width || !box.height; // its children may still be visible
  if (!isZeroSize && !intersect(box, clip.rect)) return;
  if (!isZeroSize && style.visibility === 'visible') {
    if (node instanceof SVGElement) return drawIcon(node, box, style, container);
    if (isPainted(style) || node instanceof HTMLImageElement) drawBox(node, box, clip, style, container);
  }
  const clipsChildren = !isZeroSize && style.overflowX !== 'visible';
  const childClip = clipsChildren ? { rect: intersect(box, clip.rect)!, radius: style.borderRadius } : clip;
  for (const child of renderedChildren(node)) draw(child, childClip, container);
  if (!isZeroSize) drawTapArea(node, intersect(box, clip.rect)!, container);
}

/** Covers a product's button, so that a tap on any part of its picture is known to be meant for it. */
function drawTapArea(element: Element, box: DOMRect, container: HTMLElement): void {
  const button = identifyButton(element);
  if (!button) return;
  const area = document.createElement('i');
  Object.assign(area.dataset, button);
  appendAt(area, box, container);
}

/** Returns the rendered children, following shadow roots and slots. */
function renderedChildren(element: Element): readonly Node[] {
  const assigned = element instanceof HTMLSlotElement ? element.assignedNodes() : [];
  return assigned.length ? assigned : [...(element.shadowRoot ?? element).childNodes];
}

const isPainted = ({ backgroundColor, backgroundImage, borderWidth, boxShadow }: CSSStyleDeclaration) =>
  !/, 0\)$/.test(backgroundColor) ||
  backgroundImage !== 'none' ||
  /[1-9]/.test(borderWidth) ||
  boxShadow !== 'none';

function drawBox(
  element: Element,
  box: DOMRect,
  clip: Clip,
  style: CSSStyleDeclaration,
  container: HTMLElement,
): void {
  const isImage = element instanceof HTMLImageElement;
  const copy = container.ownerDocument.createElement(isImage ? 'img' : 'i');
  if (isImage) copy.setAttribute('src', element.getAttribute('src') ?? '');
  appendAt(copy, box, container);
  copyStyles(copy, style, [
    'background',
    'border-width',
    'border-style',
    'border-color',
    'border-radius',
    'box-shadow',
    'clip-path',
  ]);
  if (isImage) copyStyles(copy, style, ['object-fit', 'padding']);
  applyClip(copy, box, clip);
}

function drawIcon(icon: SVGElement, box: DOMRect, style: CSSStyleDeclaration, container: HTMLElement): void {
  const copy = document.createElement('i');
  copy.append(icon.cloneNode(true));
  copyStyles(copy, style, ['color']);
  appendAt(copy, box, container);
}

function drawText(text: Text, clip: Clip, container: HTMLElement): void {
  const style = getComputedStyle(text.assignedSlot ?? text.parentElement!);
  if (style.visibility !== 'visible') return;
  const isSentence = text.parentElement?.matches('.sentence-case');
  for (const [line, { words, box }] of measureLines(text).entries()) {
    if (!intersect(box, clip.rect)) continue;
    const copy = document.createElement('span');
    // Capitalize explicitly: with text-transform alone, the browser treats the preceding spans as the same word.
    const isTitle = style.textTransform === 'capitalize' || (isSentence && line === 0);
    copy.textContent = isTitle ? words.replace(/^./u, letter => letter.toLocaleUpperCase()) : words;
    copyStyles(copy, style, [
      'color',
      'direction',
      'text-decoration-line',
      'text-transform',
      'letter-spacing',
    ]);
    copyStyles(copy, style, ['font-family', 'font-size', 'font-weight', 'font-variant-numeric']);
    copy.style.lineHeight = `${box.height}px`;
    appendAt(copy, box, container);
    applyClip(copy, box, clip);
  }
}

function measureLines(text: Text): { words: string; box: DOMRect }[] {
  const lines: { words: string; box: DOMRect }[] = [];
  const range = document.createRange();
  for (const word of text.data.matchAll(/\S+/g)) {
    range.setStart(text, word.index);
    range.setEnd(text, word.index + word[0].length);
    const box = range.getBoundingClientRect();
    const line = lines.at(-1);
    if (line && Math.abs(line.box.top - box.top) < 2) {
      line.words += ` ${word[0]}`;
      line.box = union(line.box, box);
    } else lines.push({ words: word[0], box });
  }
  return lines;
}

/** Copies the properties individually, because a computed shorthand is empty if any of its parts is unusual. */
function copyStyles(copy: HTMLElement, style: CSSStyleDeclaration, names: readonly string[]): void {
  for (const name of names) copy.style.setProperty(name, style.getPropertyValue(name));
}

function appendAt(copy: HTMLElement, { left, top, width, height }: DOMRect, container: HTMLElement): void {
  const inPixels = Object.entries({ left, top, width, height }).map(([side, size]) => [
    side,
    `${Math.round(size * 100) / 100}px`,
  ]);
  Object.assign(copy.style, Object.fromEntries(inPixels));
  container.append(copy, '\n');
}

function applyClip(copy: HTMLElement, box: DOMRect, { rect, radius }: Clip): void {
  const sides = [rect.top - box.top, box.right - rect.right, box.bottom - rect.bottom, rect.left - box.left];
  if (sides.every(side => side < 0) || (sides.every(side => side < 1) && radius === '0px')) return;
  copy.style.clipPath = `inset(${sides.map(side => `${Math.max(0, side)}px`).join(' ')} round ${radius})`;
}

function intersect(a: DOMRect, b: DOMRect): DOMRect | undefined {
  const [left, top] = [Math.max(a.left, b.left), Math.max(a.top, b.top)];
  const [right, bottom] = [Math.min(a.right, b.right), Math.min(a.bottom, b.bottom)];
  return right > left && bottom > top ? new DOMRect(left, top, right - left, bottom - top) : undefined;
}

function union(a: DOMRect, b: DOMRect): DOMRect {
  const [left, right] = [Math.min(a.left, b.left), Math.max(a.right, b.right)];
  return new DOMRect(left, a.top, right - left, a.height);
}
