import { editRows } from '#domain/cloud/row-edits';
import { summarizePrices } from '#domain/pricing/summarize-prices';
import { calculateImageSize, isPendingUpload, type PickedImage } from '#domain/product/picked-image';
import type { PriceListEntry, Product } from '#domain/product/product';
import { productLists, type ProductChanges, type SubmittedEntry } from '#domain/product/product-changes';
import { newId } from '#app/platform/cloud/new-id';
import type { ProductEdit } from '#app/services/product/product-saving';
import { isEntryComplete, toEntryForm, type EntryForm, type ProductForm } from './product-form.ts';

type Field = keyof ProductForm;
type ListName = (typeof productLists)[number];

const priceFields: readonly Field[] = ['isPriceList', 'prodPrice', 'discountedPrice', 'priceList'];

/**
 * Builds the save requests for one set of edits. A failed attempt may have been applied in part, so a retry repeats
 * the fields of earlier attempts and gives each new image the id that it had before.
 */
export class ProductSubmission {
  private readonly fields = new Set<Field>();
  /** The ids of new images, by data URL. */
  private readonly imageIds = new Map<string, string>();
  private readonly storedUrls: readonly string[];
  /** The names of the stored price list entries, and of those in earlier attempts. */
  private readonly entryNames: Set<string>;
  /** The stored lists, and those in earlier attempts. Empty for a new product. */
  private readonly lists: Partial<Pick<Product, ListName>>[];

  constructor(stored?: Partial<Product>) {
    const { images = [], priceList = [] } = stored ?? {};
    this.lists = stored ? [stored] : [];
    this.storedUrls = images.map(({ url }) => url);
    this.entryNames = new Set(priceList.map(({ weight }) => weight));
  }

  build(changes: Partial<ProductForm>, form: ProductForm): ProductEdit {
    for (const field of Object.keys(changes)) this.fields.add(field as Field);
    const converted = toProduct(form);
    const product: ProductChanges = {
      ...Object.fromEntries([...this.fields].map(field => [field, converted[field]])),
      ...(this.lists.length && this.editLists(form)),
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

    const newImages = form.images
      .filter(({ url }) => isPendingUpload(url))
      .map(({ url, cover = false }): PickedImage => {
        if (!this.imageIds.has(url)) this.imageIds.set(url, newId());
        return { imageId: this.imageIds.get(url), base64Img: url, cover, size: calculateImageSize(url) };
      });
    const images = form.images.map(({ url }) =>
      isPendingUpload(url) ? { imageId: this.imageIds.get(url) } : { url },
    );
    const storedCover = form.images.find(({ url, cover }) => cover && !isPendingUpload(url));
    const isRemoved = (url: string) => !form.images.some(image => image.url === url);
    return {
      product: {
        ...product,
        images,
        loadedImages: [...this.storedUrls, ...this.imageIds.values()],
        ...(storedCover && { coverPic: { url: storedCover.url } }),
      },
      barcode,
      newImages,
      replacesImages: [...this.storedUrls, ...this.imageIds.keys()].some(isRemoved),
    };
  }

  /** Two people can edit the same list. */
  private editLists(form: ProductForm): Pick<ProductChanges, ListName> {
    const edits = productLists
      .filter(name => this.fields.has(name))
      .map(name => {
        const versions = this.lists.map(lists => lists[name] ?? []);
        // Only a value that was in all versions is sure to be stored.
        const loaded = [...new Set(versions.flat())].filter(
          value => !form[name].includes(value) || versions.every(version => version.includes(value)),
        );
        return [name, editRows(loaded, form[name])];
      });
    return Object.fromEntries(edits) as Pick<ProductChanges, ListName>;
  }
}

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
