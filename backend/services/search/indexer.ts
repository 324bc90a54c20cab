import { isDeepStrictEqual } from 'node:util';
import type { WithId } from '#domain/cloud/values';
import { isListed } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { parseFields, sanitizeJson, type StoredRow } from '#backend/engine/store/serialization';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { toSearchEntry, type SearchEntry } from './entry.ts';
import { wordsIndex } from '#backend/engine/database/search-schema';

export const indexProduct = onWrite('products/{id}', async ({ before, after: product, ids: [id] }, tx) => {
  await updateEntry('products', id!, before, product, isListed, tx);
  // An option is only available while its product is, so a status change reindexes the options.
  if (isListed(before) === isListed(product)) return;
  const collection = `products/${id}/options` as const;
  const options = await tx.list(collection);
  await upsertEntries(
    options.map(option =>
      toSearchEntry(collection, option.id, option, isListed(option) && isListed(product)),
    ),
    tx,
  );
});

export const indexOption = onWrite(
  'products/{id}/options/{optionId}',
  async ({ before, after: option, ids: [productId, id] }, tx) => {
    const isProductListed = isListed(await tx.read(`products/${productId}`));
    const isAvailable = (option: Product) => isProductListed && isListed(option);
    await updateEntry(`products/${productId}/options`, id!, before, option, isAvailable, tx);
  },
);

async function updateEntry(
  collection: string,
  id: string,
  before: Product | undefined,
  product: Product | undefined,
  isAvailable: (product: Product) => boolean,
  tx: Transaction,
): Promise<void> {
  if (!product) {
    await tx.query('delete from search_entry where collection = $1 and id = $2', [collection, id]);
    return;
  }
  const [oldEntry, entry] = [before, product].map(
    product => product && toSearchEntry(collection, id, product, isAvailable(product)),
  );
  if (!isDeepStrictEqual(oldEntry, entry)) await upsertEntries([entry!], tx);
}

async function upsertEntries(entries: readonly SearchEntry[], session: SqlSession): Promise<void> {
  if (!entries.length) return;
  await session.query(
    `with input as (select $1::jsonb as entries),
       new_words as (
         insert into search_word (word)
           select distinct jsonb_array_elements_text(entry->'dictionaryWords')
             from input, jsonb_array_elements(entries) entry order by 1
           on conflict do nothing)
     insert into search_entry select entry.* from input, jsonb_populate_recordset(null::search_entry, entries) entry
       on conflict (collection, id) do update set (${columns}) = (${columns.replaceAll(/\S+/g, 'excluded.$&')})`,
    [sanitizeJson(JSON.stringify(entries))],
  );
}

const columns = 'words, "wordsInName", price, discount, rating, "sortedAt"';

/** Change this whenever the entry format changes, so that the index is rebuilt on the next start. */
const INDEX_VERSION = 'words and labels 4';

/** Reindexes all products. Needed when the data predates the current index format or was imported from a file. */
export async function rebuildSearchIndex(session: SqlSession): Promise<void> {
  await session.query('truncate search_entry, search_word');
  await session.query('drop index search_entry_words'); // recreating it afterwards is faster than updating it
  const listedProductIds = new Set<string>();
  let cursor = { collection: 'products', id: '' };
  for (;;) {
    const rows = await session.query<StoredRow & { collection: string }>(
      `select collection, id, data - '{prodDesc,images}'::text[] as data from document
         where (collection, id) > ($1, $2) and collection < 'products0' order by collection, id limit 1000`,
      [cursor.collection, cursor.id],
    );
    if (!rows.length) break;
    cursor = rows.at(-1)!;
    await upsertEntries(
      rows.flatMap(({ collection, id, data }) => {
        const [, productId, ...subcollections] = collection.split('/');
        if (productId && subcollections.join('/') !== 'options') return [];
        const product = parseFields(data) as Partial<WithId<Product>>;
        const isAvailable = isListed(product) && (!productId || listedProductIds.has(productId));
        if (isAvailable && !productId) listedProductIds.add(id);
        return [toSearchEntry(collection, id, product, isAvailable)];
      }),
      session,
    );
  }
  await session.query(wordsIndex);
  await session.query(`comment on table search_entry is '${INDEX_VERSION}'`);
}

export async function ensureSearchIndex(database: Database): Promise<void> {
  const sql = `select obj_description('search_entry'::regclass, 'pg_class') as version`;
  const [stored] = await database.query<{ version: string | null }>(sql);
  if (stored!.version !== INDEX_VERSION) await database.transaction(rebuildSearchIndex);
}
