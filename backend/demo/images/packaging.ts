/*
 * Product packaging as SVG: drawn in a 512 px square, in any color, with a label for an image of the contents.
 */

interface Packaging {
  svg: string;
  /** Center and size of the image on the label. */
  label: { x: number; y: number; size: number };
}

/** Lit from the top left, to match the emoji shown beside the packaging. */
const svgDefs = `
  <linearGradient id="round"><stop stop-color="#5b1466" stop-opacity=".14"/><stop offset=".12" stop-color="#fff" stop-opacity=".1"/>
    <stop offset=".3" stop-color="#fff" stop-opacity=".4"/><stop offset=".55" stop-color="#fff" stop-opacity="0"/>
    <stop offset="1" stop-color="#5b1466" stop-opacity=".34"/></linearGradient>
  <linearGradient id="down" x2="0" y2="1"><stop stop-color="#fff" stop-opacity=".22"/><stop offset=".5" stop-color="#fff" stop-opacity="0"/>
    <stop offset="1" stop-color="#5b1466" stop-opacity=".2"/></linearGradient>
  <linearGradient id="paper" x2="1" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="#efe9e0"/></linearGradient>
  <filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="5"/></filter>`;

/** Fills a shape with the color and shades it to look rounded. */
const surface = (shape: string, color: string) =>
  [`fill="${color}"`, 'fill="url(#round)"', 'fill="url(#down)"']
    .map(fill => shape.replace('/>', ` ${fill}/>`))
    .join('');

const label = (shape: string) =>
  shape.replace('/>', ' fill="#000" opacity=".18" filter="url(#soft)"/>') +
  shape.replace('/>', ' fill="url(#paper)"/>');

const crimps = Array.from({ length: 19 }, (_, index) => `M${134 + index * 13.5} 52v34`).join('');

const shapes: Record<string, (color: string) => Packaging> = {
  bag: color => ({
    svg:
      surface(
        '<path d="M124 84C112 200 92 330 98 424Q100 458 134 464Q256 484 378 464Q412 458 414 424C420 330 400 200 388 84Z"/>',
        color,
      ) +
      surface('<rect x="118" y="48" width="276" height="42" rx="8"/>', color) +
      `<path d="${crimps}" stroke="#000" stroke-opacity=".12" stroke-width="3"/>` +
      label('<circle cx="256" cy="276" r="112"/>'),
    label: { x: 256, y: 276, size: 190 },
  }),
  jar: color => ({
    svg:
      surface('<rect x="108" y="116" width="296" height="356" rx="64"/>', color) +
      surface('<rect x="136" y="48" width="240" height="74" rx="18"/>', '#f4efe6') +
      '<rect x="132" y="150" width="18" height="250" rx="9" fill="#fff" opacity=".55"/>' +
      label('<rect x="156" y="196" width="200" height="190" rx="24"/>'),
    label: { x: 256, y: 291, size: 166 },
  }),
  bottle: color => ({
    svg:
      surface(
        '<path d="M218 104C218 168 138 166 138 248V440Q138 484 182 484H330Q374 484 374 440V248C374 166 294 168 294 104Z"/>',
        color,
      ) +
      surface('<rect x="206" y="28" width="100" height="80" rx="16"/>', '#f4efe6') +
      label('<rect x="138" y="266" width="236" height="158" rx="4"/>'),
    label: { x: 256, y: 345, size: 146 },
  }),
  tin: color => ({
    svg:
      surface('<path d="M112 104V420C112 492 400 492 400 420V104Z"/>', color) +
      surface('<path d="M100 96V128C100 190 412 190 412 128V96Z"/>', '#f4efe6') +
      '<ellipse cx="256" cy="96" rx="156" ry="46" fill="#fffdf9"/>' +
      '<ellipse cx="256" cy="96" rx="132" ry="35" fill="#5b1466" opacity=".06"/>' +
      label('<circle cx="256" cy="320" r="104"/>'),
    label: { x: 256, y: 320, size: 176 },
  }),
  box: color => ({
    svg:
      surface('<path d="M96 124H352V476H96Z"/>', color) +
      `<path d="M350 124L424 76V420L350 476Z" fill="${color}"/>` +
      '<path d="M350 124L424 76V420L350 476Z" fill="#5b1466" opacity=".34"/>' +
      `<path d="M96 124L168 76H424L352 124Z" fill="${color}"/>` +
      '<path d="M96 124L168 76H424L352 124Z" fill="#fff" opacity=".4"/>' +
      label('<circle cx="224" cy="300" r="100"/>'),
    label: { x: 224, y: 300, size: 168 },
  }),
  tub: color => ({
    svg:
      surface('<path d="M106 176H406L374 430Q368 470 326 470H186Q144 470 138 430Z"/>', color) +
      surface('<rect x="86" y="110" width="340" height="76" rx="26"/>', '#f4efe6') +
      label('<circle cx="256" cy="322" r="98"/>'),
    label: { x: 256, y: 322, size: 166 },
  }),
};

export function drawPackaging(shape: string, color: string): Packaging | undefined {
  const packaging = Object.hasOwn(shapes, shape) ? shapes[shape]!(`#${color}`) : undefined;
  return packaging && { ...packaging, svg: wrapInSvg(`<defs>${svgDefs}</defs>${packaging.svg}`) };
}

const wrapInSvg = (svg: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 512 512">${svg}</svg>`;
