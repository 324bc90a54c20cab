import { ApiError } from '#domain/cloud/api-error';
import { facetLexeme, lexeme } from './entry.ts';
import type { FilterNode } from './filter-parser.ts';
import type { Facet } from './facets.ts';

/** A word of the search text with its spelling corrections. */
export interface QueryWord {
  typed: string;
  corrections: readonly string[];
}

/** Builds SQL conditions on search_entry. User input is only ever passed as bound parameters. */
export class ConditionBuilder {
  readonly values: unknown[] = [];
  private readonly facets: readonly Facet[];

  constructor(facets: readonly Facet[]) {
    this.facets = facets;
  }

  bind(value: unknown): string {
    return `$${this.values.push(value)}`;
  }

  /** Matches entries whose words and facets satisfy the tsquery. */
  matches(query: string): string {
    return `words @@ ${this.bind(query)}::tsquery`;
  }

  /** Like `matches`, but bypasses the index. A scan is faster for a condition that almost all products meet. */
  matchesWithoutIndex(query: string): string {
    return `(${this.matches(query)}) is true`;
  }

  /** Matches every word in any indexed field, or in the name of one of the product's categories or brands. */
  matchesWords(words: readonly QueryWord[]): string {
    return this.matches(
      words
        .map(({ typed, corrections }) => {
          const facets = this.facets.filter(({ words }) =>
            words.some(word => word.startsWith(typed) || corrections.includes(word)),
          );
          return anyOf([
            `${lexeme(typed)}:*`,
            ...corrections.map(lexeme),
            ...facets.map(({ field, id }) => facetLexeme(field, id)),
          ]);
        })
        .join('&'),
    );
  }

  matchesName(words: readonly QueryWord[], mode: 'whole' | 'prefix'): string {
    const suffix = mode === 'whole' ? ':A' : ':*A';
    return this.matches(
      words
        .map(({ typed, corrections }) =>
          anyOf([typed, ...corrections].map(word => `${lexeme(word)}${suffix}`)),
        )
        .join('&'),
    );
  }

  matchesFilter(filter: FilterNode): string {
    if ('all' in filter) return filter.all.map(inner => this.matchesFilter(inner)).join(' and ');
    if ('any' in filter) return `(${filter.any.map(inner => `(${this.matchesFilter(inner)})`).join(' or ')})`;
    if ('is' in filter) {
      const lexemes = this.filterLexemes(filter.field, filter.is);
      return lexemes.length ? this.matches(anyOf(lexemes)) : 'false';
    }
    const column = rangeColumns.get(filter.field);
    if (!column) throw new ApiError('invalid', `${filter.field} does not support range filters`);
    return `${column} between ${this.bind(filter.from)} and ${this.bind(filter.to)}`;
  }

  /** Maps a filter term to lexemes. Filters refer to categories by name or id, and to regions through categories and brands. */
  private filterLexemes(field: string, value: string): readonly string[] {
    const facetMatchers: Readonly<Record<string, (facet: Facet) => boolean>> = {
      categories: ({ field, names }) => field === 'categories' && names.includes(value),
      categoryId: ({ field, id }) => field === 'categories' && id === value,
      categoryRegions: ({ field, regions }) => field === 'categories' && regions.includes(value),
      brandRegions: ({ field, regions }) => field === 'brands' && regions.includes(value),
    };
    if (!Object.hasOwn(facetMatchers, field)) return [facetLexeme(field, value)];
    return this.facets.filter(facetMatchers[field]!).map(({ field, id }) => facetLexeme(field, id));
  }
}

const anyOf = (lexemes: readonly string[]) => `(${lexemes.join('|')})`;

const rangeColumns: ReadonlyMap<string, string> = new Map([
  ['discountedPrice', 'price'],
  ['discount', 'discount'],
  ['rating.avgRating', 'rating'],
]);
