import { editRows } from '#domain/cloud/row-edits';
import { filterValues } from '#domain/filter/filter';
import { summarizePrices } from '#domain/pricing/summarize-prices';
import { isPendingUpload } from '#domain/product/picked-image';
import type { PriceListEntry, Product } from '#domain/product/product';
import {
  productLists,
  productObjects,
  type ProductChanges,
  type SubmittedEntry,
} from '#domain/product/product-changes';
import { editedFields } from '#app/components/admin/form/editor';
import { ImageSubmission } from '#app/components/admin/form/image-submission';
import type { ProductEdit } from '#app/services/product/product-saving';
import { isEntryComplete, toEntryForm, type EntryForm, type ProductForm } from './product-form.ts';

type Field = keyof ProductForm;
type ListName = (typeof productLists)[number];

const priceFields: readonly Field[] = ['isPriceList', 'prodPrice', 'discountedPrice', 'priceList'];

/**
 * Builds the save requests for one set of edits. A failed attempt may have been applied in part, so a retry repeats
 * the fields of earlier attempts.
 */
export class ProductSubmission {
  /** Undefined for a new product. */
  private readonly stored: Partial<Product> | undefined;
  private readonly fields = new Set<Field>();
  /** The edited fields of nested objects, by dotted path. */
  private readonly nestedFields = new Set<string>();
  private readonly images: ImageSubmission;
  /** The URLs of the loaded cover, and of those in this and earlier attempts. */
  private readonly covers = new Set<string | undefined>();
  /** The names of the stored price list entries, and of those in earlier attempts. */
  private readonly entryNames: Set<string>;
  /** The stored lists, and those in earlier attempts. Empty for a new product. */
  private readonly lists: Partial<Pick<Product, ListName | 'filters'>>[];

  constructor(stored?: Partial<Product>) {
    this.stored = stored;
    this.lists = stored ? [stored] : [];
    this.images = new ImageSubmission(stored?.images ?? []);
    this.entryNames = new Set(stored?.priceList?.map(({ weight }) => weight));
  }

  /** `loaded` is the form before the edits. */
  build(changes: Partial<ProductForm>, form: ProductForm, loaded: ProductForm): ProductEdit {
    for (const field of Object.keys(changes)) this.fields.add(field as Field);
    const converted = toProduct(form);
    const product: ProductChanges = {
      ...Object.fromEntries([...this.fields].map(field => [field, converted[field]])),
      ...(this.lists.length && this.editLists(form)),
      ...(this.stored && this.editObjects(this.stored, form, loaded, converted)),
      ...(this.lists.length && this.fields.has('filters') && { loadedFilters: this.findLoadedFilters(form) }),
      ...(this.fields.has('prodName') && { nameToSearch: converted.prodName!.toLowerCase() }),
      ...(priceFields.some(field => this.fields.has(field)) && {
        isPriceList: form.isPriceList,
        prodPrice: form.prodPrice,
        // The packs have stocks of their own, and the dashboard lists every product with a stock of 0.
        ...(form.isPriceList && { productQty: '' }),
        ...summarizePrices(form),
      }),
      ...(this.fields.has('priceList') && { loadedEntries: [...this.entryNames] }),
      updatedAt: new Date(),
    };
    for (const { weight } of product.priceList ?? []) this.entryNames.add(weight);
    if (this.lists.length) this.lists.push(form);
    const barcode = isPendingUpload(form.barcode.url) ? form.barcode.url! : '';
    if (!this.fields.has('images')) return { product, barcode, newImages: [], replacesImages: false };

    const { images, loadedImages, newImages, hasRemovals } = this.images.build(form.images);
    for (const { images } of [loaded, form]) this.covers.add(findCover(images));
    // Keep the cover that somebody else may have chosen since, unless it was edited or may be removed here.
    const hasCoverEdit = this.covers.size > 1 || hasRemovals;
    const cover = findCover(form.images);
    return {
      product: {
        ...product,
        images,
        loadedImages,
        ...(hasCoverEdit && cover && !isPendingUpload(cover) && { coverPic: { url: cover } }),
      },
      barcode,
      newImages,
      replacesImages: hasRemovals,
    };
  }

  /** Two people can edit the same list. */
  private editLists(form: ProductForm): Pick<ProductChanges, ListName> {
    const edits = productLists
      .filter(name => this.fields.has(name))
      .map(name => {
        const versions = this.lists.map(lists => lists[name] ?? []);
        return [name, editRows(findLoaded(versions, form[name]), form[name])];
      });
    return Object.fromEntries(edits) as Pick<ProductChanges, ListName>;
  }

  /** Two people can edit different fields of the same object. The server needs those that the stored object lacks. */
  private editObjects(
    stored: Partial<Product>,
    form: ProductForm,
    loaded: ProductForm,
    converted: ProductChanges,
  ): ProductChanges {
    const names = productObjects.filter(name => this.fields.has(name));
    for (const name of names) {
      const edited = editedFields<object>(form[name], loaded[name]);
      for (const field of Object.keys(form[name]))
        if (field in edited || !(field in (stored[name] ?? {}))) this.nestedFields.add(`${name}.${field}`);
    }
    const values = names.flatMap(name =>
      Object.entries(converted[name]!).map(([field, value]) => [`${name}.${field}`, value] as const),
    );
    return Object.fromEntries([
      ...names.map(name => [name, undefined]),
      ...values.filter(([path]) => this.nestedFields.has(path)),
    ]) as ProductChanges;
  }

  private findLoadedFilters({ filters: edited }: ProductForm): NonNullable<Product['filters']> {
    const valuesOf = (filters: Product['filters'], name: string) => filterValues(filters, name) ?? [];
    const names = new Set(this.lists.flatMap(({ filters }) => Object.keys(filters ?? {})));
    const loaded = [...names].map(name => {
      const versions = this.lists.map(({ filters }) => valuesOf(filters, name));
      return [name, findLoaded(versions, valuesOf(edited, name))];
    });
    return Object.fromEntries(loaded) as NonNullable<Product['filters']>;
  }
}

const findCover = (images: ProductForm['images']) => images.find(({ cover }) => cover)?.url;

/**
 * Returns the values to compare the edited ones with. Only a value that was in all versions is sure to be stored, but any
 * may have to be removed. A list can hold the same value several times.
 */
const findLoaded = (versions: readonly (readonly string[])[], edited: readonly string[]): string[] =>
  [...new Set(versions.flat())].flatMap(value => {
    const countIn = (list: readonly string[]) => list.filter(item => item === value).length;
    const counts = versions.map(countIn);
    const most = Math.max(...counts);
    return Array<string>(countIn(edited) < most ? most : Math.min(...counts)).fill(value);
  });

/** Converts each field of the form to its stored format. */
function toProduct(form: ProductForm): ProductChanges {
  const { deal, barcode } = form;
  const toDealTime = (input: string) => ({ date: input || null, time: input || null });
  return {
    ...form,
    prodName: form.prodName.trim(),
    productQty: toStock(form.productQty),
    variantType: form.variantType === 'other' ? 'variant' : form.variantType,
    // A product with a single price keeps its hidden price list, except for rows that were never filled in.
    priceList: form.priceList.filter(isEntryComplete).map(toSubmittedEntry),
    purchasePrice: form.purchasePrice || null,
    shippingWeight: form.shippingWeight || null,
    minQty: form.minQty || null,
    maxQty: form.maxQty || null,
    gst: form.gst || null,
    retailDiscount: form.retailDiscount ?? 0,
    deal: { ...deal, discount: deal.discount ?? 0, start: toDealTime(deal.start), end: toDealTime(deal.end) },
    barcode: isPendingUpload(barcode.url) ? undefined : (barcode.url ?? ''),
    images: undefined,
  };
}

function toSubmittedEntry(form: EntryForm): SubmittedEntry {
  const entry = toEntry(form);
  if (!form.stored) return entry;
  const loaded = toEntry(toEntryForm(form.stored));
  const isEdited = (name: keyof PriceListEntry) => entry[name] !== loaded[name];
  const names = Object.keys({ ...loaded, ...entry }) as (keyof PriceListEntry)[];
  // The two prices belong together: a discounted price must not exceed the other.
  const prices: (keyof PriceListEntry)[] = ['price', 'discountedPrice'];
  const fields = names.filter(name => (prices.includes(name) ? prices.some(isEdited) : isEdited(name)));
  return { ...entry, edit: { of: form.stored.weight, fields } };
}

function toEntry({ stored, sku, ...entry }: EntryForm): PriceListEntry {
  return {
    ...stored,
    ...entry,
    weight: entry.weight.trim(),
    price: entry.price!,
    discountedPrice: entry.discountedPrice || entry.price,
    totalQuantity: toStock(entry.totalQuantity),
    // Even an empty `sku` would override the product's.
    sku: sku || undefined,
    barcode: entry.barcode.url ?? '',
  };
}

/** Drops leading zeros: only "0" counts as sold out. */
const toStock = (digits: string) => digits.replace(/^0+(?=\d)/, '');
