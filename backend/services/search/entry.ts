import type { Product } from '#domain/product/product';
import { indexTerms, tokenize } from './tokenizer.ts';

/** The search index row of a product or product option. */
export interface SearchEntry {
  collection: string;
  id: string;
  /** A tsvector of searchable words (those of the name have weight A) and the facet lexemes that filters use. */
  words: string;
  /** The words that this entry adds to the spell checker's dictionary. */
  dictionaryWords: readonly string[];
  wordsInName: number;
  price: number;
  discount: number;
  rating: number;
  sortedAt: number;
}

export function toSearchEntry(
  collection: string,
  id: string,
  product: Partial<Product>,
  isAvailable: boolean,
): SearchEntry {
  const filters = Object.entries(product.filters ?? {});
  const name = tokenize(product.prodName ?? '');
  const otherWords = tokenize(
    [
      product.productCode,
      product.barcodeNo,
      product.color?.name,
      product.vendorName,
      ...[product.searchKeywords, ...filters.map(([, values]) => values)].flatMap(asArray),
    ].join(' '),
  );
  const facets: [field: string, values: readonly unknown[]][] = [
    ['status', [isAvailable]],
    ['ptype', [collection === 'products' ? 'parent' : 'child']],
    ['vendorId', [product.vendorId ?? '']],
    ['categories', asArray(product.categories)],
    ['brands', asArray(product.brands)],
    ...filters.map(([name, values]): [string, readonly unknown[]] => [`filters.${name}`, asArray(values)]),
  ];
  return {
    collection,
    id,
    words: [
      ...indexTerms(name).map(word => `${lexeme(word)}:1A`),
      ...indexTerms(otherWords).map(word => `${lexeme(word)}:1`),
      ...facets.flatMap(([field, values]) => values.map(value => facetLexeme(field, value))),
    ].join(' '),
    dictionaryWords: [...name, ...otherWords].filter(word => !/\p{N}/u.test(word)),
    wordsInName: name.length,
    price: Number(product.discountedPrice ?? product.prodPrice) || 0,
    discount: Number(product.discount) || 0,
    rating: Number(product.rating?.avgRating) || 0,
    sortedAt: Number(product.sortedAt) || 0,
  };
}

/** An import can leave a value of any type. */
const asArray = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** The "=" prefix keeps facet lexemes from matching any word of a search text. */
export const facetLexeme = (field: string, value: unknown) => lexeme(`=${field}:${String(value)}`);

export const lexeme = (text: string) => `'${text.slice(0, 500).replaceAll(/['\\]/g, '$&$&')}'`;
