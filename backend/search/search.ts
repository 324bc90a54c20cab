import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import type { FoundProducts, ProductSearch } from '#domain/search/product-search';
import type { Caller } from '../documents/caller.ts';
import { productsRules, worksOnProducts } from '../documents/rules/products.rules.ts';
import type { Store } from '../documents/store.ts';
import { listed } from '../documents/stored.ts';
import { Conditions, type TypedWord } from './conditions.ts';
import { label, lexeme } from './entry.ts';
import { readFilter } from './filter.ts';
import { KnownWords } from './known-words.ts';
import { Shelves, type Shelf } from './shelves.ts';
import { wordsIn } from './words.ts';

interface Asked {
  search: Omit<ProductSearch, 'key'>;
  caller: Caller;
  shelves: readonly Shelf[];
}

/** Fills rows of two, three and four. */
const pageSize = 24;

/** Of what somebody types, and of a product that others are to be like. */
const mostWords = { typed: 12, shared: 30 };

/** A word that stands everywhere would keep everybody waiting, and nobody turns so many pages. */
const mostFound = { typed: 1000, shared: 100 };

/** No two products share a place in it, or one could stand on two pages. */
const newestFirst = '"sortedAt" desc, collection, id';

/** Finds products among very many, for each person those that they may see. */
export class Search {
  private readonly store: Store;
  private readonly shelves: Shelves;
  private readonly known: KnownWords;

  constructor(store: Store) {
    this.store = store;
    this.shelves = new Shelves(store);
    this.known = new KnownWords(store.database);
  }

  async find(search: Asked['search'], caller: Caller): Promise<FoundProducts> {
    const asked = { search, caller, shelves: await this.shelves.all() };
    if (search.like) return this.findAlike(search.like, asked);

    const typed = wordsIn(search.text ?? '').slice(0, mostWords.typed);
    if (!typed.length) return this.findAll(asked);
    const words = typed.map(typed => ({ typed, meant: [] }));
    const found = await this.findWords(words, asked);
    if (found.pages) return found;
    const onShelves = asked.shelves.flatMap(({ words }) => words);
    return this.findWords(await this.known.corrected(typed, onShelves), asked);
  }

  private findAll(asked: Asked): Promise<FoundProducts> {
    const conditions = new Conditions(asked.shelves);
    const found = `select * from search_entry where ${limits(asked, conditions)}`;
    return this.page({ found, order: newestFirst }, conditions, asked);
  }

  private findWords(words: readonly TypedWord[], asked: Asked): Promise<FoundProducts> {
    const conditions = new Conditions(asked.shelves);
    const found = `select * from search_entry
      where ${conditions.has(words)} and ${limits(asked, conditions)} limit ${mostFound.typed}`;
    const names = [conditions.isNamed(words, 'whole'), conditions.isNamed(words, 'begun')];
    const order = `${names.map(named => `(${named}) desc`).join(', ')}, "wordsInName", ${newestFirst}`;
    return this.page({ found, order }, conditions, asked);
  }

  /** The fewer products share a word or a category, the more alike they are by it. */
  private findAlike(like: NonNullable<ProductSearch['like']>, asked: Asked): Promise<FoundProducts> {
    const conditions = new Conditions(asked.shelves);
    const words = wordsIn(like.text).slice(0, mostWords.shared);
    const shared = [...words.map(lexeme), ...like.categories.map(id => label('categories', id))];
    const found = `
      select collection, id, max("sortedAt") as "sortedAt", sum(weight) as weight from (
        select one.*, 1.0 / count(*) over (partition by shared) as weight
          from unnest(${conditions.place(shared)}::text[]) shared, lateral (
            select collection, id, "sortedAt" from search_entry
              where words @@ shared::tsquery and ${conditions.fitMostly(label('ptype', 'parent'))}
                and ${limits(asked, conditions)} limit ${mostFound.shared}) one) alike
        group by collection, id`;
    return this.page({ found, order: `weight desc, ${newestFirst}` }, conditions, asked);
  }

  private async page(
    { found, order }: { found: string; order: string },
    { values }: Conditions,
    { search, caller }: Asked,
  ): Promise<FoundProducts> {
    const rows = await this.store.database.query<{ total: number; id: string | null; data: string }>(
      `with found as materialized (${found}),
         page as (select collection, id, row_number() over (order by ${order}) as place from found
           order by place limit ${pageSize} offset ${search.page * pageSize})
       select total, id, data from (select count(*)::int as total from found) counted
         left join (page join document using (collection, id)) on true order by place`,
      values,
    );
    const view = productsRules.view(caller);
    return {
      pages: Math.ceil(rows[0]!.total / pageSize),
      products: rows.flatMap(({ id, data }) =>
        id === null ? [] : [listItem(productsRules.show(listed<Product>({ id, data }), view))],
      ),
    };
  }
}

/** What this person may see, whatever the filter says. */
function limits({ search: { filter }, caller }: Asked, conditions: Conditions): string {
  const own = caller.role === 'vendor' ? [label('vendorId', caller.uid)] : [];
  return [
    worksOnProducts(caller) ? 'true' : conditions.fitMostly([label('status', true), ...own].join('|')),
    ...(filter ? [conditions.passes(readFilter(filter))] : []),
  ].join(' and ');
}
