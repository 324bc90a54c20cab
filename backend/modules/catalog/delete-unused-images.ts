import { endpoints } from '#domain/cloud/protocol';
import { fieldOp } from '#domain/cloud/values';
import type { MediaImage } from '#domain/media/media-image';
import type { BackendContext } from '#backend/context';
import type { CommittedWrite } from '#backend/engine/store/events';
import type { DocumentStore } from '#backend/engine/store/store';

const IMAGE_RECORDS = 'media/images/products';
/** Small enough that nobody notices while the embedded database reads them. */
const PAGE_SIZE = 200;
/** The product's id in the URL of an image, for both JavaScript and PostgreSQL. */
const IMAGE_URL = `${endpoints.files}products/([^/"]+)/`;
/** Carts and editors on phones can still show an image, and later store it again. */
const MIN_UNUSED_MS = 20 * 24 * 60 * 60_000;

/**
 * Deletes the images of deleted products that no order, cart, message or other record shows. Each record keeps its own copy
 * of an image's URL, so all of them are searched. What is found unused is deleted the next time, unless it is in use again.
 */
export async function deleteUnusedProductImages({ store, files }: BackendContext): Promise<void> {
  const deletedProducts = await findDeletedProducts(store);
  if (!deletedProducts.size) return;
  const shownProducts = await findShownProducts(store);
  if (!shownProducts) return;
  for (const [productId, images] of deletedProducts) {
    const isUnused = !shownProducts.has(encodeURIComponent(productId));
    const { unusedSince } = images[0]!;
    const isExpired = isUnused && !!unusedSince && Date.now() - unusedSince.getTime() > MIN_UNUSED_MS;
    if (isExpired) await files.remove(`products/${productId}`);
    await store.transaction(async tx => {
      for (const { id } of images)
        if (isExpired) await tx.delete(`${IMAGE_RECORDS}/${id}`);
        else if (isUnused !== !!unusedSince)
          await tx.update(`${IMAGE_RECORDS}/${id}`, { unusedSince: isUnused ? tx.now : fieldOp.delete });
    });
  }
}

/** Takes the path of the previous page's last record, and returns that of this page's. */
const SHOWN_IN_PAGE = `
  with page as materialized (
    select collection, id, data::text as text from document
      where (collection, id) > ($1, $2) order by collection, id limit ${PAGE_SIZE})
  select
    (select coalesce(jsonb_agg(distinct found[1]), '[]') from page, regexp_matches(text, '${IMAGE_URL}', 'g') found
       where collection <> '${IMAGE_RECORDS}') as ids,
    coalesce((select jsonb_build_array(collection, id) from page order by collection desc, id desc limit 1), '[]') as last`;

type ImageRecord = Pick<MediaImage, 'unusedSince'> & { id: string };

/** Returns the image records of each deleted product. */
async function findDeletedProducts(store: DocumentStore): Promise<Map<string, ImageRecord[]>> {
  const found = new Map<string, ImageRecord[]>();
  for (let lastId = ''; ;) {
    const images = await store.list(IMAGE_RECORDS, { where: [['$id', '>', lastId]], limit: PAGE_SIZE });
    const productIds = [...new Set(images.flatMap(({ productId }) => productId ?? []))];
    const products = await store.readAll(productIds.map(id => `products/${id}`));
    const deletedIds = productIds.filter((_, index) => !products[index]);
    for (const { id, productId, unusedSince } of images)
      if (productId && deletedIds.includes(productId))
        found.set(productId, [...(found.get(productId) ?? []), { id, unusedSince }]);
    if (images.length < PAGE_SIZE) return found;
    lastId = images.at(-1)!.id;
  }
}

/**
 * Returns the ids, as in URLs, of the products whose images occur in any record. Undefined if it may have missed one that
 * another process has written.
 */
async function findShownProducts({ database, events }: DocumentStore): Promise<Set<string> | undefined> {
  const shown = new Set<string>();
  let isComplete = true;
  // A record that moves, as from a cart to an order, could otherwise be where the search has already been.
  const addWritten = (documents: readonly CommittedWrite[]) => {
    for (const { data = '' } of documents)
      for (const [, id] of data.matchAll(new RegExp(IMAGE_URL, 'g'))) shown.add(id!);
  };
  const stop = () => (isComplete = false);
  events.on('committed', addWritten).on('missed', stop);
  try {
    for (let last = ['', '']; last.length && isComplete;) {
      const [page] = await database.query<{ ids: string; last: string }>(SHOWN_IN_PAGE, last);
      for (const id of JSON.parse(page!.ids) as string[]) shown.add(id);
      last = JSON.parse(page!.last) as string[];
    }
  } finally {
    events.off('committed', addWritten).off('missed', stop);
  }
  return isComplete ? shown : undefined;
}
