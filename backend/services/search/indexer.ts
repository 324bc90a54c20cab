import { isDeepStrictEqual } from 'node:util';
import type { WithId } from '#domain/cloud/values';
import type { Product } from '#domain/product/product';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { parseFields, sanitizeJson, type StoredRow } from '#backend/engine/store/serialization';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { toSearchEntry, type SearchEntry } from './entry.ts';
import { wordsIndex } from '#backend/engine/database/search-schema';

const isOnOffer = (product: Partial<Product> | undefined) => product?.status === true;

export const indexProduct = onWrite<Product>(
  'products/{id}',
  async ({ before, after: product, ids: [id] }, tx) => {
    await replace('products', id!, before, product, isOnOffer, tx);
    // An option cannot be had without its product.
    if (isOnOffer(before) === isOnOffer(product)) return;
    const collection = `products/${id}/options`;
    const options = await tx.list<Product>(collection);
    await write(
      options.map(option =>
        toSearchEntry(collection, option.id, option, isOnOffer(option) && isOnOffer(product)),
      ),
      tx,
    );
  },
);

export const indexOption = onWrite<Product>(
  'products/{id}/options/{optionId}',
  async ({ before, after: option, ids: [productId, id] }, tx) => {
    const isOffered = isOnOffer(await tx.read<Product>(`products/${productId}`));
    const isFound = (option: Product) => isOffered && isOnOffer(option);
    await replace(`products/${productId}/options`, id!, before, option, isFound, tx);
  },
);

async function replace(
  collection: string,
  id: string,
  before: Product | undefined,
  product: Product | undefined,
  isOffered: (product: Product) => boolean,
  tx: Transaction,
): Promise<void> {
  if (!product) {
    await tx.query('delete from search_entry where collection = $1 and id = $2', [collection, id]);
    return;
  }
  const [old, entry] = [before, product].map(
    product => product && toSearchEntry(collection, id, product, isOffered(product)),
  );
  if (!isDeepStrictEqual(old, entry)) await write([entry!], tx);
}

async function write(entries: readonly SearchEntry[], session: SqlSession): Promise<void> {
  if (!entries.length) return;
  await session.query(
    `with given as (select $1::jsonb as entries),
       learnt as (
         insert into search_word (word)
           select distinct jsonb_array_elements_text(entry->'known')
             from given, jsonb_array_elements(entries) entry order by 1
           on conflict do nothing)
     insert into search_entry select found.* from given, jsonb_populate_recordset(null::search_entry, entries) found
       on conflict (collection, id) do update set (${columns}) = (${columns.replaceAll(/\S+/g, 'excluded.$&')})`,
    [sanitizeJson(JSON.stringify(entries))],
  );
}

const columns = 'words, "wordsInName", price, discount, rating, "sortedAt"';

/** Another way of making entries needs another name, so that all are made anew at the next start. */
const form = 'words and labels 2';

/** For a shop that is older than its search, or whose records came from a file. */
export async function rebuildSearchIndex(session: SqlSession): Promise<void> {
  await session.query('truncate search_entry, search_word');
  await session.query('drop index search_entry_words'); // quicker made anew
  const onOffer = new Set<string>();
  let last = { collection: 'products', id: '' };
  for (;;) {
    const rows = await session.query<StoredRow & { collection: string }>(
      `select collection, id, data - '{prodDesc,images}'::text[] as data from document
         where (collection, id) > ($1, $2) and collection < 'products0' order by collection, id limit 1000`,
      [last.collection, last.id],
    );
    if (!rows.length) break;
    last = rows.at(-1)!;
    await write(
      rows.flatMap(({ collection, id, data }) => {
        const [, productId, inner] = collection.split('/');
        if (inner && inner !== 'options') return [];
        const product = parseFields(data) as Partial<WithId<Product>>;
        const isOffered = isOnOffer(product) && (!productId || onOffer.has(productId));
        if (isOffered && !productId) onOffer.add(id);
        return [toSearchEntry(collection, id, product, isOffered)];
      }),
      session,
    );
  }
  await session.query(wordsIndex);
  await session.query(`comment on table search_entry is '${form}'`);
}

export async function ensureSearchIndex(database: Database): Promise<void> {
  const sql = `select obj_description('search_entry'::regclass, 'pg_class') as form`;
  const [found] = await database.query<{ form: string | null }>(sql);
  if (found!.form !== form) await database.transaction(rebuildSearchIndex);
}
