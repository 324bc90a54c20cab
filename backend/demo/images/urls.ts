import type { WidgetImage } from '#domain/page/widget';
import type { StoredImage } from '#domain/product/image';

/*
 * Demo images are rendered on request from a description in their URL, so seeding is fast and no image files are
 * stored. An image subject is an emoji, optionally followed by modifiers:
 *
 *   🥭               the plain emoji
 *   🌾 bag d9a45b    on packaging of this color: bag, box, bottle, jar, tin, tub
 *   👕 hue 120       with its hue rotated by this many degrees
 */
export const DEMO_IMAGES_PATH = '/demo-pictures/';

/** The PDF that the home page's document widget offers for download. */
export const RECIPE_PDF_PATH = `${DEMO_IMAGES_PATH}fish-curry.pdf`;

/** The QR code of the demo shop's made-up UPI id. */
export const UPI_QR_PATH = `${DEMO_IMAGES_PATH}upi-qr.png`;

/** "🌾 bag d9a45b" becomes "1f33e.bag.d9a45b". */
function encodeSubject(subject: string): string {
  const [emoji = '', ...modifiers] = subject.split(' ');
  const codePoints = Array.from(emoji, character => character.codePointAt(0)!.toString(16));
  return [codePoints.join('-'), ...modifiers].join('.');
}

/** The document that lists the images of the demo data. No others are rendered. */
export const DEMO_IMAGE_LIST_PATH = 'demo/images';

/** The paths, below DEMO_IMAGES_PATH, of all image URLs created so far. Seeding stores them. */
export const createdImagePaths = new Set<string>();

function imageUrl(name: string, width: number): string {
  const path = `${name}/${width}.webp`;
  createdImagePaths.add(path);
  return DEMO_IMAGES_PATH + path;
}

const squareImage = (name: string): Required<StoredImage> => ({
  imageId: name,
  url: imageUrl(name, 600),
  mob: imageUrl(name, 600),
  thumb: imageUrl(name, 300),
});

/** A single subject on a transparent background, so that it suits any page color. */
export const emojiImage = (subject: string) => squareImage(encodeSubject(subject));

/** A pile of three copies of the subject on a background color. */
export const pileImage = (subject: string, background: string) =>
  squareImage(`heap.${background}/${encodeSubject(subject)}`);

type WideImage = Required<WidgetImage> & StoredImage;

function wideImage(name: string): WideImage {
  return {
    org: imageUrl(name, 1200),
    url: imageUrl(name, 1200),
    mob: imageUrl(name, 800),
    thumb: imageUrl(name, 600),
  };
}

/** A wide image of three subjects on a background color, with the third in front. */
export const bannerImage = (background: string, ...subjects: readonly [string, string, string]) =>
  wideImage(`banner.${background}/${subjects.map(encodeSubject).join('_')}`);

/** The file names in the `headlines` folder. */
type Headline = 'flowers' | 'fruit' | 'hills' | 'spices' | 'tea' | 'vegetables';

/** A banner with a headline, and the three subjects beside it. */
export const headlineImage = (
  headline: Headline,
  background: string,
  ...subjects: readonly [string, string, string]
) => wideImage(`headline.${background}.${headline}/${subjects.map(encodeSubject).join('_')}`);

/** Like a banner, but with the 16:9 aspect ratio of a video. */
export const coverImage = (background: string, ...subjects: readonly [string, string, string]) =>
  wideImage(`cover.${background}/${subjects.map(encodeSubject).join('_')}`);
