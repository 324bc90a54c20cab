import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import type { ProductSearchResult, ProductSearchRequest } from '#domain/search/product-search';
import type { WithId } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import { toDocument } from '#backend/engine/store/serialization';
import { Conditions, type TypedWord } from './conditions.ts';
import { facetLexeme, lexeme } from './entry.ts';
import { parseFilter } from './filter-parser.ts';
import { SpellChecker } from './spell-checker.ts';
import { FacetCache, type Facet } from './facets.ts';
import { tokenize } from './tokenizer.ts';

/** Which products a caller may find, and which of their fields. */
export interface SearchAudience {
  seesAll: boolean;
  vendorId?: string;
  project(product: WithId<Product>): WithId<Product>;
}

interface Asked {
  search: Omit<ProductSearchRequest, 'key'>;
  caller: SearchAudience;
  shelves: readonly Facet[];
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
  private readonly store: DocumentStore;
  private readonly shelves: FacetCache;
  private readonly known: SpellChecker;

  constructor(store: DocumentStore) {
    this.store = store;
    this.shelves = new FacetCache(store);
    this.known = new SpellChecker(store.database);
  }

  async find(search: Asked['search'], caller: SearchAudience): Promise<ProductSearchResult> {
    const asked = { search, caller, shelves: await this.shelves.all() };
    if (search.like) return this.findAlike(search.like, asked);

    const typed = tokenize(search.text ?? '').slice(0, mostWords.typed);
    if (!typed.length) return this.findAll(asked);
    const words = typed.map(typed => ({ typed, meant: [] }));
    const found = await this.findWords(words, asked);
    if (found.pages) return found;
    const onShelves = asked.shelves.flatMap(({ words }) => words);
    return this.findWords(await this.known.corrected(typed, onShelves), asked);
  }

  private findAll(asked: Asked): Promise<ProductSearchResult> {
    const conditions = new Conditions(asked.shelves);
    const found = `select * from search_entry where ${limits(asked, conditions)}`;
    return this.page({ found, order: newestFirst }, conditions, asked);
  }

  private findWords(words: readonly TypedWord[], asked: Asked): Promise<ProductSearchResult> {
    const conditions = new Conditions(asked.shelves);
    const found = `select * from search_entry
      where ${conditions.has(words)} and ${limits(asked, conditions)} limit ${mostFound.typed}`;
    const names = [conditions.isNamed(words, 'whole'), conditions.isNamed(words, 'begun')];
    const order = `${names.map(named => `(${named}) desc`).join(', ')}, "wordsInName", ${newestFirst}`;
    return this.page({ found, order }, conditions, asked);
  }

  /** The fewer products share a word or a category, the more alike they are by it. */
  private findAlike(
    like: NonNullable<ProductSearchRequest['like']>,
    asked: Asked,
  ): Promise<ProductSearchResult> {
    const conditions = new Conditions(asked.shelves);
    const words = tokenize(like.text).slice(0, mostWords.shared);
    const shared = [...words.map(lexeme), ...like.categories.map(id => facetLexeme('categories', id))];
    const found = `
      select collection, id, max("sortedAt") as "sortedAt", sum(weight) as weight from (
        select one.*, 1.0 / count(*) over (partition by shared) as weight
          from unnest(${conditions.place(shared)}::text[]) shared, lateral (
            select collection, id, "sortedAt" from search_entry
              where words @@ shared::tsquery and ${conditions.fitMostly(facetLexeme('ptype', 'parent'))}
                and ${limits(asked, conditions)} limit ${mostFound.shared}) one) alike
        group by collection, id`;
    return this.page({ found, order: `weight desc, ${newestFirst}` }, conditions, asked);
  }

  private async page(
    { found, order }: { found: string; order: string },
    { values }: Conditions,
    { search, caller }: Asked,
  ): Promise<ProductSearchResult> {
    const rows = await this.store.database.query<{ total: number; id: string | null; data: string }>(
      `with found as materialized (${found}),
         page as (select collection, id, row_number() over (order by ${order}) as place from found
           order by place limit ${pageSize} offset ${search.page * pageSize})
       select total, id, data from (select count(*)::int as total from found) counted
         left join (page join document using (collection, id)) on true order by place`,
      values,
    );
    return {
      pages: Math.ceil(rows[0]!.total / pageSize),
      products: rows.flatMap(({ id, data }) =>
        id === null ? [] : [listItem(caller.project(toDocument<Product>({ id, data })))],
      ),
    };
  }
}

/** What this person may see, whatever the filter says. */
function limits({ search: { filter }, caller }: Asked, conditions: Conditions): string {
  const own = caller.vendorId ? [facetLexeme('vendorId', caller.vendorId)] : [];
  return [
    caller.seesAll ? 'true' : conditions.fitMostly([facetLexeme('status', true), ...own].join('|')),
    ...(filter ? [conditions.passes(parseFilter(filter))] : []),
  ].join(' and ');
}
