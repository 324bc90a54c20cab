import type { Product } from '#domain/product/product';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';

/** The image addresses that the product editor writes itself. All others are stored by the upload. */
const listImageUrls = ({ barcode, color, priceList = [] }: Partial<Product>): (string | undefined)[] => [
  barcode,
  color?.image,
  ...priceList.flatMap(pack => [
    pack.barcode,
    ...(pack.images ?? []).flatMap(({ url, mob, thumb }) => [url, mob, thumb]),
  ]),
];

/**
 * Whether a vendor's product has only images that were uploaded for it, or a color's from the shop's library. With an
 * address elsewhere, the vendor would learn who looks at the product.
 */
export async function hasOnlyOwnImages(
  { before, after, ids }: Created<Product> | Updated<Product>,
  tx: Transaction,
): Promise<boolean> {
  const stored = new Set(listImageUrls(before ?? {}));
  const added = listImageUrls(after).filter(url => url && !stored.has(url));
  if (!added.length) return true;
  const { urls = [] } = (await tx.read(`productFiles/${ids.at(-1)!}`)) ?? {};
  const isFromLibrary = async (image: string) =>
    (await tx.list('variants/colors/options', { where: [['image', '==', image]], limit: 1 })).length > 0;
  for (const url of added)
    if (!urls.includes(url!) && (url !== after.color?.image || !(await isFromLibrary(url!)))) return false;
  return true;
}

/** Everything in formatted text that loads a file. The app removes scripts, forms and styles when it shows the text. */
const MEDIA = /<(?:img|image|picture|source|video|audio|track)\b[^>]*>?|\bbackground\s*=/gi;

/** An image that loads only its `src`. The app shows no others, see `clean-html.ts`. */
const IMAGE = /^<img(?: (?!srcset)[\w-]+="[^"<>]*")+>$/i;

const readImageUrl = (tag: string): string | undefined => / src="([^"]*)"/i.exec(tag)?.[1];

/** Removes images and other media from a description, which could be anywhere too. The images of the stored one stay. */
export function removeMedia(html: string, stored = ''): string {
  const storedUrls = new Set(stored.match(MEDIA)?.map(readImageUrl));
  const isStored = (tag: string) => IMAGE.test(tag) && storedUrls.has(readImageUrl(tag));
  const text = html.replaceAll(MEDIA, tag => (isStored(tag) ? tag : ''));
  // Removing a tag can form a new one: <i<img>mg> becomes <img>. Only an attacker writes this, so all brackets are removed.
  return (text.match(MEDIA) ?? []).every(isStored) ? text : text.replaceAll(/[<>]/g, ' ');
}
