import { ApiError } from '#domain/cloud/api-error';
import { facetLexeme, lexeme } from './entry.ts';
import type { FilterNode } from './filter-parser.ts';
import type { Facet } from './facets.ts';

/** A word as somebody typed it, and how it may have been meant. */
export interface TypedWord {
  typed: string;
  meant: readonly string[];
}

/** Writes conditions on search_entry in SQL. What people ask for only ever stands among the values. */
export class Conditions {
  readonly values: unknown[] = [];
  private readonly shelves: readonly Facet[];

  constructor(shelves: readonly Facet[]) {
    this.shelves = shelves;
  }

  place(value: unknown): string {
    return `$${this.values.push(value)}`;
  }

  /** The words and labels fit this tsquery. */
  fit(query: string): string {
    return `words @@ ${this.place(query)}::tsquery`;
  }

  /** What nearly all products do is quicker looked at than looked up. */
  fitMostly(query: string): string {
    return `(${this.fit(query)}) is true`;
  }

  /** Everywhere: a word also leads to all products of a category or brand that bears it. */
  has(words: readonly TypedWord[]): string {
    return this.fit(
      words
        .map(({ typed, meant }) => {
          const shelves = this.shelves.filter(({ words }) =>
            words.some(word => word.startsWith(typed) || meant.includes(word)),
          );
          return anyOf([
            `${lexeme(typed)}:*`,
            ...meant.map(lexeme),
            ...shelves.map(({ field, id }) => facetLexeme(field, id)),
          ]);
        })
        .join('&'),
    );
  }

  isNamed(words: readonly TypedWord[], how: 'whole' | 'begun'): string {
    const mark = how === 'whole' ? ':A' : ':*A';
    return this.fit(
      words
        .map(({ typed, meant }) => anyOf([typed, ...meant].map(word => `${lexeme(word)}${mark}`)))
        .join('&'),
    );
  }

  passes(filter: FilterNode): string {
    if ('all' in filter) return filter.all.map(inner => this.passes(inner)).join(' and ');
    if ('any' in filter) return `(${filter.any.map(inner => `(${this.passes(inner)})`).join(' or ')})`;
    if ('is' in filter) {
      const labels = this.labelsFor(filter.field, filter.is);
      return labels.length ? this.fit(anyOf(labels)) : 'false';
    }
    const column = ranges[filter.field];
    if (!column) throw new ApiError('invalid', `${filter.field} has no order`);
    return `${column} between ${this.place(filter.from)} and ${this.place(filter.to)}`;
  }

  /** Filters know categories by their names, and regions as those of a product's categories and brands. */
  private labelsFor(field: string, value: string): readonly string[] {
    const isMeant: Readonly<Record<string, (shelf: Facet) => boolean>> = {
      categories: ({ field, names }) => field === 'categories' && names.includes(value),
      categoryRegions: ({ field, regions }) => field === 'categories' && regions.includes(value),
      brandRegions: ({ field, regions }) => field === 'brands' && regions.includes(value),
    };
    if (!Object.hasOwn(isMeant, field)) return [facetLexeme(field, value)];
    return this.shelves.filter(isMeant[field]!).map(({ field, id }) => facetLexeme(field, id));
  }
}

const anyOf = (lexemes: readonly string[]) => `(${lexemes.join('|')})`;

const ranges: Readonly<Record<string, string>> = {
  discountedPrice: 'price',
  discount: 'discount',
  'rating.avgRating': 'rating',
};
