import type { Product } from '#domain/product/product';
import { indexTerms, tokenize } from './tokenizer.ts';

/** What one product, or one option of a product, is found by. */
export interface SearchEntry {
  collection: string;
  id: string;
  /** A tsvector: words that people type, those of the name marked with an A, and labels that filters ask for. */
  words: string;
  /** Where typing mistakes are led back to. */
  known: readonly string[];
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
  isOffered: boolean,
): SearchEntry {
  const filters = Object.entries(product.filters ?? {});
  const name = tokenize(product.prodName ?? '');
  const others = tokenize(
    [
      product.productCode,
      product.barcodeNo,
      product.color?.name,
      product.vendorName,
      ...[product.searchKeywords, ...filters.map(([, values]) => values)].flatMap(listed),
    ].join(' '),
  );
  const labels: [field: string, values: readonly unknown[]][] = [
    ['status', [isOffered]],
    ['ptype', [collection === 'products' ? 'parent' : 'child']],
    ['vendorId', [product.vendorId ?? '']],
    ['categories', listed(product.categories)],
    ['brands', listed(product.brands)],
    ...filters.map(([name, values]): [string, readonly unknown[]] => [`filters.${name}`, listed(values)]),
  ];
  return {
    collection,
    id,
    words: [
      ...indexTerms(name).map(word => `${lexeme(word)}:1A`),
      ...indexTerms(others).map(word => `${lexeme(word)}:1`),
      ...labels.flatMap(([field, values]) => values.map(value => facetLexeme(field, value))),
    ].join(' '),
    known: [...name, ...others].filter(word => !/\p{N}/u.test(word)),
    wordsInName: name.length,
    price: Number(product.discountedPrice ?? product.prodPrice) || 0,
    discount: Number(product.discount) || 0,
    rating: Number(product.rating?.avgRating) || 0,
    sortedAt: Number(product.sortedAt) || 0,
  };
}

/** The back office may have written anything. */
const listed = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** No word that is typed begins like that. */
export const facetLexeme = (field: string, value: unknown) => lexeme(`=${field}:${value}`);

export const lexeme = (text: string) => `'${text.slice(0, 500).replaceAll(/['\\]/g, '$&$&')}'`;
