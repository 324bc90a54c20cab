/*
 * A page as plain boxes, pictures and lines of text: they need neither the app nor its styles to stand where they stood.
 */

const styles = `
  .photo { position: absolute; inset: 0; overflow: hidden; }
  .photo > * { position: absolute; box-sizing: border-box; white-space: pre; }
  .photo svg { display: block; inline-size: 100%; block-size: 100%; fill: currentcolor; stroke: currentcolor; }
  .photo .ionicon-fill-none { fill: none; }
  .photo .ionicon-stroke-width { stroke-width: 32px; }
`;

/** What is on the screen of it, as HTML. */
export function captureSnapshot(page: Element): string {
  const photo = document.createElement('div');
  photo.className = 'photo';
  photo.ariaHidden = 'true';
  draw(page, { cut: new DOMRect(0, 0, innerWidth, innerHeight), radius: '0px' }, photo);
  return `<style>${styles}</style>${photo.outerHTML}`;
}

/** Nothing of what it holds shows outside of it. */
interface Frame {
  cut: DOMRect;
  radius: string;
}

function draw(node: Node, frame: Frame, photo: HTMLElement): void {
  if (node instanceof Text) return drawText(node, frame, photo);
  if (!(node instanceof Element)) return;
  const style = getComputedStyle(node);
  if (style.display === 'none' || style.opacity === '0') return;
  const box = node.getBoundingClientRect();
  const isFlat = !box.width || !box.height; // which says nothing about what it holds
  if (!isFlat && !common(box, frame.cut)) return;
  if (!isFlat && style.visibility === 'visible') {
    if (node instanceof SVGElement) return drawIcon(node, box, style, photo);
    if (isPainted(style) || node instanceof HTMLImageElement) drawBox(node, box, frame, style, photo);
  }
  const cuts = !isFlat && style.overflowX !== 'visible';
  const within = cuts ? { cut: common(box, frame.cut)!, radius: style.borderRadius } : frame;
  for (const child of childrenOf(node)) draw(child, within, photo);
}

/** As they are drawn: with what a custom element has inside, and with what the page has put there. */
function childrenOf(element: Element): readonly Node[] {
  const given = element instanceof HTMLSlotElement ? element.assignedNodes() : [];
  return given.length ? given : [...(element.shadowRoot ?? element).childNodes];
}

const isPainted = ({ backgroundColor, backgroundImage, borderWidth, boxShadow }: CSSStyleDeclaration) =>
  !/, 0\)$/.test(backgroundColor) ||
  backgroundImage !== 'none' ||
  /[1-9]/.test(borderWidth) ||
  boxShadow !== 'none';

function drawBox(
  element: Element,
  box: DOMRect,
  frame: Frame,
  style: CSSStyleDeclaration,
  photo: HTMLElement,
): void {
  const isPicture = element instanceof HTMLImageElement;
  const drawn = document.createElement(isPicture ? 'img' : 'i');
  if (isPicture) (drawn as HTMLImageElement).src = element.currentSrc;
  place(drawn, box, photo);
  take(drawn, style, [
    'background',
    'border-width',
    'border-style',
    'border-color',
    'border-radius',
    'box-shadow',
  ]);
  if (isPicture) take(drawn, style, ['object-fit', 'padding']);
  cutOff(drawn, box, frame);
}

function drawIcon(icon: SVGElement, box: DOMRect, style: CSSStyleDeclaration, photo: HTMLElement): void {
  const drawn = document.createElement('i');
  drawn.append(icon.cloneNode(true));
  take(drawn, style, ['color']);
  place(drawn, box, photo);
}

function drawText(text: Text, frame: Frame, photo: HTMLElement): void {
  const style = getComputedStyle(text.assignedSlot ?? text.parentElement!);
  if (style.visibility !== 'visible') return;
  for (const { words, box } of linesOf(text)) {
    if (!common(box, frame.cut)) continue;
    const drawn = document.createElement('span');
    // The style alone would take the lines above for a part of the same sentence.
    const isTitle = style.textTransform === 'capitalize';
    drawn.textContent = isTitle ? words.replace(/^./u, letter => letter.toLocaleUpperCase()) : words;
    take(drawn, style, ['color', 'direction', 'text-decoration-line', 'text-transform', 'letter-spacing']);
    take(drawn, style, ['font-family', 'font-size', 'font-weight', 'font-variant-numeric']);
    drawn.style.lineHeight = `${box.height}px`;
    place(drawn, box, photo);
    cutOff(drawn, box, frame);
  }
}

function linesOf(text: Text): { words: string; box: DOMRect }[] {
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

/** One by one: those that stand for several are empty as soon as one of them is unusual. */
function take(drawn: HTMLElement, style: CSSStyleDeclaration, names: readonly string[]): void {
  for (const name of names) drawn.style.setProperty(name, style.getPropertyValue(name));
}

function place(drawn: HTMLElement, { left, top, width, height }: DOMRect, photo: HTMLElement): void {
  const inPixels = Object.entries({ left, top, width, height }).map(([side, size]) => [
    side,
    `${Math.round(size * 100) / 100}px`,
  ]);
  Object.assign(drawn.style, Object.fromEntries(inPixels));
  photo.append(drawn, '\n');
}

function cutOff(drawn: HTMLElement, box: DOMRect, { cut, radius }: Frame): void {
  const sides = [cut.top - box.top, box.right - cut.right, box.bottom - cut.bottom, cut.left - box.left];
  if (sides.every(side => side < 0) || (sides.every(side => side < 1) && radius === '0px')) return;
  drawn.style.clipPath = `inset(${sides.map(side => `${Math.max(0, side)}px`).join(' ')} round ${radius})`;
}

function common(one: DOMRect, other: DOMRect): DOMRect | undefined {
  const [left, top] = [Math.max(one.left, other.left), Math.max(one.top, other.top)];
  const [right, bottom] = [Math.min(one.right, other.right), Math.min(one.bottom, other.bottom)];
  return right > left && bottom > top ? new DOMRect(left, top, right - left, bottom - top) : undefined;
}

function union(one: DOMRect, other: DOMRect): DOMRect {
  const [left, right] = [Math.min(one.left, other.left), Math.max(one.right, other.right)];
  return new DOMRect(left, one.top, right - left, one.height);
}
