import type { WidgetImage } from '#domain/page/widget';
import type { StoredImage } from '#domain/product/image';

/*
 * The demo shop's pictures are drawn when somebody looks at them, and their addresses say how: a shop's start costs
 * nothing, and no pictures lie about. A thing is an emoji, alone or with more words:
 *
 *   🥭               as it is
 *   🌾 bag d9a45b    on a pack in this colour: bag, box, bottle, jar, tin, tub
 *   👕 hue 120       dyed, by this way around the colour wheel
 */
export const picturesAddress = '/demo-pictures/';

/** A recipe to keep. */
export const leaflet = `${picturesAddress}fish-curry.pdf`;

export const widths = [300, 600, 800, 1200];

/** "🌾 bag d9a45b" becomes "1f33e.bag.d9a45b". */
function nameOf(thing: string): string {
  const [emoji = '', ...words] = thing.split(' ');
  const letters = Array.from(emoji, letter => letter.codePointAt(0)!.toString(16));
  return [letters.join('-'), ...words].join('.');
}

const at = (name: string, width: number) => `${picturesAddress}${name}/${width}.webp`;

const pictureAt = (name: string): Required<StoredImage> => ({
  imageId: name,
  url: at(name, 600),
  mob: at(name, 600),
  thumb: at(name, 300),
});

/** Nothing behind it, so that it lies on every ground. */
export const pictureOf = (thing: string) => pictureAt(nameOf(thing));

/** Some of them on a ground in this colour. */
export const heapOf = (thing: string, ground: string) => pictureAt(`heap.${ground}/${nameOf(thing)}`);

type Scene = Required<WidgetImage> & StoredImage;

function sceneAt(name: string): Scene {
  return { org: at(name, 1200), url: at(name, 1200), mob: at(name, 800), thumb: at(name, 600) };
}

/** Two things and a third one in front of them, in a wide picture. */
export const bannerOf = (ground: string, ...things: readonly [string, string, string]) =>
  sceneAt(`banner.${ground}/${things.map(nameOf).join('_')}`);

/** The same, as high as a film. */
export const coverOf = (ground: string, ...things: readonly [string, string, string]) =>
  sceneAt(`cover.${ground}/${things.map(nameOf).join('_')}`);
