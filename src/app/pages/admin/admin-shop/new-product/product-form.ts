/*
 * Defines the values of the product editor, how a stored product becomes those values, and which
 * input is accepted. `toForm` and `toEntryForm` replace missing data with empty text, null or
 * empty objects, and each loaded row keeps its original entry. `productRules` registers the rules
 * once on the schema; they read other fields through `valueOf` and so run again when those change.
 * The single price and the price list exist side by side in the form, and `isPriceList` decides
 * which of them is hidden and thereby left out of validation.
 */
import {
  applyEach,
  disabled,
  hidden,
  maxLength,
  required,
  validate,
  type SchemaPathTree,
} from '@angular/forms/signals';
import type { DealDateTime } from '#domain/product/deal';
import type { StoredImage } from '#domain/product/image';
import {
  MAX_PRICE_LIST_ENTRIES,
  MAX_SEARCH_KEYWORDS,
  type PriceListEntry,
  type Product,
  type SubscriptionDiscounts,
} from '#domain/product/product';
import { stockOf } from '#domain/product/stock';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { combineDateAndTime, toShopTime } from '#domain/time/shop-clock';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { GalleryImage } from '#app/components/admin/form/gallery-field.component';
import { limitEntries, limitTexts } from '#app/components/admin/form/limit-texts';

/** One row of the price list. */
export interface EntryForm {
  /**
   * Identifies the row, and must be unique in the list once surrounding spaces are removed.
   */
  weight: string;
  name: string;
  /**
   * Null is an empty field, which the rules reject, as they do 0.
   */
  price: number | null;
  discountedPrice: number | null;
  purchasePrice: number | null;
  /**
   * Kept as text, so that an empty field differs from a stock of "0".
   */
  totalQuantity: string;
  shippingWeight: number | null;
  sku: string;
  barcodeNo: string;
  /**
   * An empty object means that there is no image.
   */
  barcode: Partial<StoredImage>;
  /** The entry as it was loaded. Null for a new row. */
  stored: PriceListEntry | null;
}

/** The fields of the product editor. A discounted price that is empty or 0 means no discount. */
export interface ProductForm {
  status: boolean;
  prodName: string;
  prodDesc: string;
  /**
   * Chooses between the single price fields and `priceList`. The values of the side not in use
   * stay in the form.
   */
  isPriceList: boolean;
  prodPrice: number | null;
  discountedPrice: number | null;
  purchasePrice: number | null;
  productQty: string;
  shippingWeight: number | null;
  variantType: string;
  priceList: readonly EntryForm[];
  minQty: number | null;
  maxQty: number | null;
  stopWhenNoQty: boolean;
  vendorId: string;
  filters: NonNullable<Product['filters']>;
  productCode: string;
  barcodeNo: string;
  hsnCode: string;
  gst: number | null;
  color: Partial<ColorSwatch>;
  searchKeywords: readonly string[];
  subscription: SubscriptionDiscounts;
  retailDiscount: number | null;
  /** `start` and `end` are in the shop's time zone: "2026-12-21T09:05". */
  deal: { isAllowed: boolean; discount: number | null; start: string; end: string };
  barcode: Partial<StoredImage>;
  categories: readonly string[];
  brands: readonly string[];
  images: readonly GalleryImage[];
}

/**
 * The starting values of a new product, and the source of the top-level fields that a stored
 * product lacks.
 */
export const productDefaults: ProductForm = {
  status: true,
  prodName: '',
  prodDesc: '',
  isPriceList: false,
  prodPrice: null,
  discountedPrice: null,
  purchasePrice: null,
  productQty: '',
  shippingWeight: null,
  variantType: '',
  priceList: [],
  minQty: null,
  maxQty: null,
  stopWhenNoQty: true,
  vendorId: '',
  filters: {},
  productCode: '',
  barcodeNo: '',
  hsnCode: '',
  gst: null,
  color: {},
  searchKeywords: [],
  subscription: { isAllowed: false, dailyDiscount: null, weeklyDiscount: null, monthlyDiscount: null },
  retailDiscount: 0,
  deal: { isAllowed: false, discount: 0, start: '', end: '' },
  barcode: {},
  categories: [],
  brands: [],
  images: [],
};

/**
 * The null in `stored` marks the row as new, which makes its stock mandatory.
 */
export const blankEntry = (weight = ''): EntryForm => ({
  weight,
  name: '',
  price: null,
  discountedPrice: null,
  purchasePrice: null,
  totalQuantity: '',
  shippingWeight: null,
  sku: '',
  barcodeNo: '',
  barcode: {},
  stored: null,
});

/** Converts a stored product. `Editor.load` fills in the top-level fields that it lacks. */
export function toForm(product: Product, timeZone: string): Partial<ProductForm> {
  const { prodPrice, discountedPrice, isPriceList, coverPic, deal } = product;
  // Goes through a moment in time and back to the shop's clock. Without a usable date the field
  // gets an empty string, as in the defaults.
  const toDateTime = (value?: DealDateTime) => {
    const at = combineDateAndTime(value, timeZone);
    return at ? toDateTimeInput(at, timeZone) : '';
  };
  // The product is spread first, so that the converted fields below it win; it also brings along
  // properties that the form does not list. The nested `deal` and `subscription` are completed
  // here, because the editor fills in top-level fields only. An image is the cover if its URL
  // equals that of `coverPic`.
  return {
    ...product,
    // With a price list, the stored selling price is derived from the entries.
    discountedPrice: isPriceList ? null : toDiscounted(discountedPrice, prodPrice),
    variantType: product.variantType === 'variant' ? 'other' : product.variantType,
    // An import can leave null in place of a list, and numbers as the stock.
    priceList: (product.priceList ?? []).map(toEntryForm),
    productQty: stockOf(product),
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    subscription: { ...productDefaults.subscription, ...product.subscription },
    deal: {
      isAllowed: deal?.isAllowed ?? false,
      discount: deal?.discount ?? 0,
      start: toDateTime(deal?.start),
      end: toDateTime(deal?.end),
    },
    barcode: toImage(product.barcode),
    images: (product.images ?? []).map(image => ({ ...image, cover: image.url === coverPic?.url })),
  };
}

/**
 * Callers rely on the day taking up the first 10 characters of the result.
 */
export function toDateTimeInput(at: Date, timeZone: string): string {
  const { day, time } = toShopTime(at, timeZone);
  return `${day}T${time}`;
}

/**
 * A discounted price equal to the price is shown as empty: 100 and 100 gives null, while 100 and
 * 80 keeps 80. The original entry stays in `stored`, where `needsQuantity` looks up whether it had
 * a stock.
 */
export const toEntryForm = (entry: PriceListEntry): EntryForm => ({
  weight: entry.weight,
  name: entry.name ?? '',
  price: entry.price,
  discountedPrice: toDiscounted(entry.discountedPrice, entry.price),
  purchasePrice: entry.purchasePrice ?? null,
  totalQuantity: stockOf({}, entry),
  shippingWeight: entry.shippingWeight ?? null,
  sku: entry.sku ?? '',
  barcodeNo: entry.barcodeNo ?? '',
  barcode: toImage(entry.barcode),
  stored: entry,
});

/** Shows "no discount" as an empty field, so that raising the price does not turn the old price into a discount. */
const toDiscounted = (discounted: number | null, price: number | null) =>
  discounted === price ? null : (discounted ?? null);

/**
 * An empty URL counts as no image, just like a missing one.
 */
const toImage = (url: string | undefined): Partial<StoredImage> => (url ? { url } : {});

/** A stored entry without a stock is not tracked, and can stay so. */
const needsQuantity = ({ stored }: EntryForm) => !stored || !!stored.totalQuantity;

/**
 * A row with a weight and a price but no stock is complete only if it was loaded without one. A
 * new row with the same input is not.
 */
export const isEntryComplete = (entry: EntryForm): boolean =>
  !!entry.weight.trim() && entry.price !== null && (entry.totalQuantity !== '' || !needsQuantity(entry));

/**
 * Functions and not plain values, because the rules are registered once but evaluated repeatedly.
 */
interface RuleOptions {
  isReadOnly: () => boolean;
  isStatusLocked: () => boolean;
  /** The complete text, since it starts with the shop's name for the tax. */
  taxMessage: () => string;
}

const failure = (message: string) => ({ kind: 'invalid', message });
/**
 * Equal values pass, and so does a missing value or limit: 120 against 100 fails, 100 against 100
 * does not.
 */
const atMost = (value: number | null, max: number | null) =>
  value !== null && max !== null && value > max ? { kind: 'max', max, message: 'ADMIN_KIT.max' } : undefined;

export function productRules(form: SchemaPathTree<ProductForm>, options: RuleOptions): void {
  // Disabling the root disables all fields below it, and the rule for the status adds a second
  // reason for that one field.
  disabled(form, { when: options.isReadOnly });
  disabled(form.status, { when: options.isStatusLocked });

  // The trim rejects a name made up of spaces, which a plain required rule would accept.
  validate(form.prodName, ({ value }) =>
    value().trim() ? undefined : failure('NEW_PRODUCT.please_enter_product_name'),
  );
  maxLength(form.prodName, MAX_TEXT_LENGTH);
  priceRules(form);
  // Nobody could order the product. Without a value or with 0 there is no maximum.
  validate(form.maxQty, ({ value, valueOf }) => {
    const min = valueOf(form.minQty) ?? 0;
    // An empty or zero maximum passes before the comparison. With a minimum of 5, a maximum of 3
    // fails and 5 passes; an empty minimum counts as 0.
    return value() && value()! < min ? { kind: 'min', min, message: 'ADMIN_KIT.min' } : undefined;
  });
  required(form.prodDesc, { message: 'NEW_PRODUCT.please_enter_product_description' });
  maxLength(form.prodDesc, MAX_RICH_TEXT_LENGTH);
  limitTexts(form.searchKeywords, MAX_SEARCH_KEYWORDS, MAX_TEXT_LENGTH);
  // The error sits on the categories, but choosing a brand clears it as well, since the rule reads
  // both fields.
  validate(form.categories, ({ value, valueOf }) =>
    value().length || valueOf(form.brands).length
      ? undefined
      : failure('NEW_PRODUCT.please_select_any_category_or_brand'),
  );
  // Checked only once the images were changed, so that a stored product without a cover can still
  // be saved after an edit to other fields.
  validate(form.images, ({ value, state }) =>
    state.dirty() && value().length && !value().some(({ cover }) => cover)
      ? failure('NEW_PRODUCT.please_make_any_one_image_as_cover_picture')
      : undefined,
  );
  // `atMost` serves only as the test here; its own error is replaced by the text that names the
  // tax.
  validate(form.gst, ({ value }) => (atMost(value(), 100) ? failure(options.taxMessage()) : undefined));

  const { subscription, deal } = form;
  const subscriptionDiscounts = [
    subscription.dailyDiscount,
    subscription.weeklyDiscount,
    subscription.monthlyDiscount,
  ];
  for (const percent of [...subscriptionDiscounts, form.retailDiscount, deal.discount])
    validate(percent, ({ value }) => atMost(value(), 100));
  // Switching the deal off disables the times without clearing them, so they are back when it is
  // switched on again.
  for (const time of [deal.start, deal.end])
    disabled(time, { when: ({ valueOf }) => !valueOf(deal.isAllowed) });
}

function priceRules(form: SchemaPathTree<ProductForm>): void {
  // Hidden fields do not count towards the form's validity. Without this, the mandatory selling
  // price below would block every product with a price list.
  for (const price of [form.prodPrice, form.discountedPrice])
    hidden(price, { when: ({ valueOf }) => valueOf(form.isPriceList) });
  // Rejects 0 as well as an empty field.
  validate(form.prodPrice, ({ value }) =>
    value() ? undefined : failure('NEW_PRODUCT.please_enter_product_price'),
  );
  validate(form.discountedPrice, ({ value, valueOf }) => atMost(value(), valueOf(form.prodPrice)));

  hidden(form.priceList, { when: ({ valueOf }) => !valueOf(form.isPriceList) });
  const incomplete = failure('NEW_PRODUCT.please_enter_all_variants_data_of_product');
  // An empty list has no rows that could fail, so it needs an error of its own.
  validate(form.priceList, ({ value }) => (value().length ? undefined : incomplete));
  limitEntries(form.priceList, MAX_PRICE_LIST_ENTRIES);
  // The field shows the first error, and the save bar the one with a message.
  const error = () => [{ kind: 'required' }, { ...incomplete }];
  applyEach(form.priceList, entry => {
    required(entry.weight, { error });
    // Covers a weight of spaces only. The first test leaves the empty field to the required rule,
    // which would otherwise report it twice.
    validate(entry.weight, ({ value }) => (value() && !value().trim() ? error() : undefined));
    required(entry.price, { error });
    // A required rule takes 0 as a value, so a price of 0 needs its own check.
    validate(entry.price, ({ value }) => (value() === 0 ? error() : undefined));
    required(entry.totalQuantity, { error, when: ({ valueOf }) => needsQuantity(valueOf(entry)) });
    validate(entry.discountedPrice, ({ value, valueOf }) => atMost(value(), valueOf(entry.price)));
    // Carts, orders and stock identify an entry by this value.
    validate(entry.weight, ({ value, valueOf }) => {
      // Compared without surrounding spaces, so "1 kg" and "1 kg " clash and both rows show the
      // error. Blank rows are not reported as repeated.
      const name = value().trim();
      // The row finds itself too, hence more than one match.
      const isRepeated = valueOf(form.priceList).filter(({ weight }) => weight.trim() === name).length > 1;
      return name && isRepeated ? { ...failure('ADD_COUPON_CODES.already_exists'), name } : undefined;
    });
  });
}
