import type { Picture } from '#domain/product/picture';

export const picturesAddress = '/demo-pictures/';

const sizes = { url: 800, mob: 600, thumb: 300 };

/** "🥭" becomes "1f96d", as its drawing is called. */
const nameOf = (emoji: string) => Array.from(emoji, letter => letter.codePointAt(0)!.toString(16)).join('-');

const at = (drawing: string, width: number) => `${picturesAddress}${drawing}-${width}.webp`;

/** Addresses under which the shop draws this thing when somebody looks. */
export const pictureOf = (emoji: string): Required<Picture> => ({
  imageId: nameOf(emoji),
  url: at(nameOf(emoji), sizes.url),
  mob: at(nameOf(emoji), sizes.mob),
  thumb: at(nameOf(emoji), sizes.thumb),
});

/** A wide picture: things in a row on a coloured ground, with room for nothing else. */
export function bannerOf(colours: string, ...emojis: readonly string[]) {
  const drawing = `banner-${colours}-${emojis.map(nameOf).join('_')}`;
  return { org: at(drawing, 1200), url: at(drawing, 1200), mob: at(drawing, 800), thumb: at(drawing, 400) };
}
