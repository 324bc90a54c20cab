import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import type {
  ProductSearchResult,
  ProductSearchRequest,
  ProductSorting,
} from '#domain/search/product-search';
import type { WithId } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import { toDocument } from '#backend/engine/store/serialization';
import { ConditionBuilder, type QueryWord } from './conditions.ts';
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

interface SearchContext {
  search: Omit<ProductSearchRequest, 'key'>;
  audience: SearchAudience;
  facets: readonly Facet[];
}

/** Divisible by 2, 3 and 4, so that a page fills every grid row. */
const PAGE_SIZE = 24;

/** How many words are used from a search text, and from the product in a similarity search. */
const MAX_WORDS = { text: 12, similar: 30 };

/** Caps the matches, because a very common word would make the query slow and users never page that far. */
const MAX_MATCHES = { text: 1000, similar: 100 };

/** A total order. With ties, a product could appear on two pages. */
const NEWEST_FIRST = '"sortedAt" desc, collection, id';

/** The SQL of the fields to sort by. The index has no names, so they are read from the documents. */
const sortKeys: Readonly<Record<ProductSorting[0], string>> = {
  discountedPrice: 'price',
  discount: 'discount',
  nameToSearch: `(select data->'nameToSearch' from document
    where (document.collection, document.id) = (matches.collection, matches.id))`,
};

/** Full-text product search that returns only the products and fields the caller may see. */
export class Search {
  private readonly store: DocumentStore;
  private readonly facets: FacetCache;
  private readonly spellChecker: SpellChecker;

  constructor(store: DocumentStore) {
    this.store = store;
    this.facets = new FacetCache(store);
    this.spellChecker = new SpellChecker(store.database);
  }

  async find(search: SearchContext['search'], audience: SearchAudience): Promise<ProductSearchResult> {
    const context = { search, audience, facets: await this.facets.all() };
    if (search.like) return this.findSimilar(search.like, context);

    const typed = tokenize(search.text ?? '').slice(0, MAX_WORDS.text);
    if (!typed.length) return this.findAll(context);
    const words = typed.map(typed => ({ typed, corrections: [] }));
    const result = await this.findWords(words, context);
    if (result.pages) return result;
    const facetWords = context.facets.flatMap(({ words }) => words);
    return this.findWords(await this.spellChecker.correct(typed, facetWords), context);
  }

  private findAll(context: SearchContext): Promise<ProductSearchResult> {
    const conditions = new ConditionBuilder(context.facets);
    const matchSql = `select * from search_entry where ${buildRestrictions(context, conditions)}`;
    const [field, direction] = context.search.sorting ?? [];
    const order = field ? `${sortKeys[field]} ${direction}, ${NEWEST_FIRST}` : NEWEST_FIRST;
    return this.fetchPage({ matchSql, order }, conditions, context);
  }

  private findWords(words: readonly QueryWord[], context: SearchContext): Promise<ProductSearchResult> {
    const conditions = new ConditionBuilder(context.facets);
    const matchSql = `select * from search_entry
      where ${conditions.matchesWords(words)} and ${buildRestrictions(context, conditions)} limit ${MAX_MATCHES.text}`;
    const nameMatches = [conditions.matchesName(words, 'whole'), conditions.matchesName(words, 'prefix')];
    const order = `${nameMatches.map(condition => `(${condition}) desc`).join(', ')}, "wordsInName", ${NEWEST_FIRST}`;
    return this.fetchPage({ matchSql, order }, conditions, context);
  }

  /** Ranks by shared words and categories. The rarer a shared term is, the more weight it has. */
  private findSimilar(
    like: NonNullable<ProductSearchRequest['like']>,
    context: SearchContext,
  ): Promise<ProductSearchResult> {
    const conditions = new ConditionBuilder(context.facets);
    const words = tokenize(like.text).slice(0, MAX_WORDS.similar);
    const terms = [...words.map(lexeme), ...like.categories.map(id => facetLexeme('categories', id))];
    const matchSql = `
      select collection, id, max("sortedAt") as "sortedAt", sum(weight) as weight from (
        select candidate.*, 1.0 / count(*) over (partition by term) as weight
          from unnest(${conditions.bind(terms)}::text[]) term, lateral (
            select collection, id, "sortedAt" from search_entry
              where words @@ term::tsquery and ${conditions.matchesWithoutIndex(facetLexeme('ptype', 'parent'))}
                and ${buildRestrictions(context, conditions)} limit ${MAX_MATCHES.similar}) candidate) weighted
        group by collection, id`;
    return this.fetchPage({ matchSql, order: `weight desc, ${NEWEST_FIRST}` }, conditions, context);
  }

  private async fetchPage(
    { matchSql, order }: { matchSql: string; order: string },
    { values }: ConditionBuilder,
    { search, audience }: SearchContext,
  ): Promise<ProductSearchResult> {
    const rows = await this.store.database.query<{ total: number; id: string | null; data: string }>(
      `with matches as materialized (${matchSql}),
         page as (select collection, id, row_number() over (order by ${order}) as rank from matches
           order by rank limit ${PAGE_SIZE} offset ${search.page * PAGE_SIZE})
       select total, id, data from (select count(*)::int as total from matches) counted
         left join (page join document using (collection, id)) on true order by rank`,
      values,
    );
    return {
      pages: Math.ceil(rows[0]!.total / PAGE_SIZE),
      products: rows.flatMap(({ id, data }) =>
        id === null ? [] : [listItem(audience.project(toDocument<Product>({ id, data })))],
      ),
    };
  }
}

/** Combines the request's filter with the caller's visibility rule, which no filter can override. */
function buildRestrictions(
  { search: { filter }, audience }: SearchContext,
  conditions: ConditionBuilder,
): string {
  const ownProducts = audience.vendorId ? [facetLexeme('vendorId', audience.vendorId)] : [];
  return [
    audience.seesAll
      ? 'true'
      : conditions.matchesWithoutIndex([facetLexeme('status', true), ...ownProducts].join('|')),
    ...(filter ? [conditions.matchesFilter(parseFilter(filter))] : []),
  ].join(' and ');
}
