import type { FieldOp } from '../cloud/values.ts';
import type { Deal } from './deal.ts';
import type { StoredImage } from './image.ts';
import type { PriceListEntry, Product, SubscriptionDiscounts } from './product.ts';

type ListField = {
  [Field in keyof Product]-?: NonNullable<Product[Field]> extends readonly unknown[] ? Field : never;
}[keyof Product];

/**
 * How each list of a product is saved. "edits": the editor sends what was added and removed, so that two people can change the
 * list at the same time. "entries": its entries are compared one by one, by fields of `ProductChanges`. "server": nobody edits
 * it.
 */
const savedLists = {
  searchKeywords: 'edits',
  categories: 'edits',
  brands: 'edits',
  priceList: 'entries',
  images: 'entries',
  options: 'server',
} as const satisfies Record<ListField, 'edits' | 'entries' | 'server'>;

type SavedLists = typeof savedLists;
type ProductList = {
  [Name in keyof SavedLists]: SavedLists[Name] extends 'edits' ? Name : never;
}[keyof SavedLists];

export const productLists = Object.entries(savedLists)
  .filter(([, way]) => way === 'edits')
  .map(([name]) => name as ProductList);

/** The objects of which two people can edit different fields at the same time. */
export const productObjects = ['deal', 'subscription'] as const;

/** The fields of a nested object by dotted path, such as 'deal.discount'. */
type FieldsOf<Name extends string, T> = { [Field in keyof T & string as `${Name}.${Field}`]?: T[Field] };
type ObjectChanges = FieldsOf<'deal', Deal> & FieldsOf<'subscription', SubscriptionDiscounts>;
type ListChanges = { [List in ProductList]?: Product[List] | FieldOp };

/** The edited fields of a product. The server keeps all other fields as they are stored. */
export interface ProductChanges
  extends
    Partial<Omit<Product, ProductList | 'priceList' | 'images'>>,
    ListChanges,
    ObjectChanges,
    ImageChanges {
  priceList?: readonly SubmittedEntry[];
  /**
   * The `weight` of each entry that the editor had loaded or submitted. The server keeps those that someone else has added
   * since.
   */
  loadedEntries?: readonly string[];
  /** The filters as the editor had loaded them. The server applies only the edits to `filters`. */
  loadedFilters?: Product['filters'];
}

/** An edited list of images, which arrive by upload. */
export interface ImageChanges {
  /** In display order. An image that is still to be uploaded has only its `imageId`. */
  images?: readonly Partial<StoredImage>[];
  /**
   * The URL or `imageId` of each image that the editor had loaded or submitted. The server keeps those that someone else
   * has added since.
   */
  loadedImages?: readonly string[];
}

export interface SubmittedEntry extends PriceListEntry {
  /**
   * For an entry that was stored when the editor opened: its `weight` at that time, and the fields edited since. The
   * server keeps the current values of the others. Price slabs and variant groups follow a new name.
   */
  edit?: { of: string; fields: readonly string[] };
}
