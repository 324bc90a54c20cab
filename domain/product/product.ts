import type { TimeSlot } from '../time/time-slot.ts';
import type { ColorSwatch } from '../variants/color-swatch.ts';
import type { RatingSummary } from '../rating/rating.ts';
import type { StoredImage } from './image.ts';
import type { Deal } from './deal.ts';

export const MAX_SEARCH_KEYWORDS = 100;
export const MAX_PRICE_LIST_ENTRIES = 100;
/** The most options that staff can add to a product at once, as copies of it. */
export const MAX_COPIES = 10;

/**
 * products/{id}. Optional fields can be missing from any document. Only the server writes the fields marked
 * "server-managed".
 */
export interface Product {
  prodName: string;
  /** The lowercase name, for prefix search and alphabetical sorting. */
  nameToSearch: string;
  /** Rich text. */
  prodDesc: string;
  searchKeywords?: readonly string[];
  productCode?: string;
  hsnCode?: string;
  barcodeNo?: string;
  /** The URL of the barcode image. */
  barcode?: string;

  /** The list price. Null for a product with a price list. */
  prodPrice: number | null;
  /** The selling price. With a price list: the lowest one. */
  discountedPrice: number | null;
  /** Percent off the list price. With a price list: the highest discount. */
  discount: number;
  /** The shop's cost. Never sent to customers. */
  purchasePrice?: number | null;
  /** Percent. */
  gst?: number | null;
  /** The price excludes tax. */
  gstExclusive?: boolean;
  /** Percent off the list price for retailers. */
  retailDiscount?: number;
  extraCharges?: ExtraCharges;
  /** False: cash on delivery is not allowed. */
  isCod?: boolean;
  priceSlabs?: PriceSlabs;

  /** The product is sold in the packs or variants of `priceList`. */
  isPriceList?: boolean;
  /** "pieces": the price list has per-piece prices. */
  variantType?: string;
  priceList?: readonly PriceListEntry[];
  variantGroups?: { active: boolean; groups: readonly { name: string; variants: readonly string[] }[] };

  /** The stock as a numeric string. Empty: stock is not tracked. */
  productQty?: string;
  /** Stop selling when out of stock. */
  stopWhenNoQty?: boolean;
  minQty?: number | null;
  /** 0 or null: no limit. */
  maxQty?: number | null;
  /** Grams. */
  shippingWeight?: number | null;

  coverPic?: StoredImage;
  images?: readonly StoredImage[];
  /** An empty object: no color. */
  color?: Partial<ColorSwatch>;

  /** Ids of categories and subcategories. In search results: their names. */
  categories: readonly string[];
  brands: readonly string[];
  filters?: Readonly<Record<string, readonly string[]>>;

  /** Empty: sold by the shop itself. */
  vendorId?: string;
  /** Server-managed. */
  vendorName?: string;
  /** Only on products that a vendor created. */
  approved?: boolean;
  /** Server-managed. */
  inactiveByVendor?: boolean;
  /** Server-managed: the vendor was switched off or deleted, so the product is left out of customers' lists. */
  vendorDisabled?: boolean;

  /** Available for sale. Default: true. */
  status?: boolean;
  /** Server-managed: the product's options, each of which has its own document. */
  options?: readonly OptionSummary[];
  /** "quotation": the price is quoted per order. "appointment": booked instead of bought. */
  productType?: 'quotation' | 'appointment';
  appointment?: AppointmentPlans;
  subscription?: SubscriptionDiscounts;
  deal?: Deal;
  /** Server-managed. */
  rating?: RatingSummary;
  /** Server-managed: the share link, relative to the shop's base URL. Required for sharing. */
  dynamicLink?: string;
  createdAt: Date;
  updatedAt?: Date;
  /** Sort key for lists, newest first. */
  sortedAt: Date;

  /** "child" on an option and on its search results. */
  ptype?: 'parent' | 'child';
  parentId?: string;
}

/** One pack or variant of a product. */
export interface PriceListEntry {
  /** The entry's name: "500 g", "Red". For "pieces": the number of pieces in the pack. */
  weight: string;
  price: number;
  discountedPrice: number | null;
  /** The stock, in the same format as `productQty`. */
  totalQuantity: string;
  shippingWeight?: number | null;
  purchasePrice?: number | null;
  barcode?: string;
  barcodeNo?: string;
  /** If set, even to an empty string, overrides the product's SKU. */
  sku?: string;
  /** For "pieces": shown instead of the number. */
  name?: string;
  images?: readonly StoredImage[];
  /** Server-managed: the earlier values of `weight`, by which orders still refer to the entry. */
  formerNames?: readonly string[];
}

/** A volume price tier. The `qty` range is inclusive. */
export interface PriceSlab {
  qty: readonly [from: number, to: number];
  price: number;
  mrp: number;
}

interface PriceSlabs {
  active: boolean;
  singleSlabs?: readonly PriceSlab[];
  /** Keyed by the entry's `weight`. */
  variantSlabs?: Readonly<Record<string, readonly PriceSlab[]>>;
}

export interface ExtraCharges {
  active?: boolean;
  charge: number;
  /** Charge per unit instead of once per line. */
  chargeAllQty?: boolean;
  label?: string;
}

export interface OptionSummary {
  optionId: string;
  color?: Partial<ColorSwatch>;
  /** An image URL. */
  coverPic: string;
  /** Set while the option is switched off. */
  inactive?: true;
}

/** The options that customers can choose from. */
export const activeOptions = ({ options = [] }: Pick<Product, 'options'>): readonly OptionSummary[] =>
  options.filter(({ inactive }) => !inactive);

/** In percent off the list price. */
export interface SubscriptionDiscounts {
  isAllowed: boolean;
  dailyDiscount: number | null;
  weeklyDiscount: number | null;
  monthlyDiscount: number | null;
}

interface AppointmentPlans {
  schedules: {
    single?: AppointmentPlan;
    variant?: readonly (AppointmentPlan & { name: string })[];
  };
}

export interface AppointmentPlan {
  /** How many days can be booked, counted from today. */
  maxDays: number;
  /** `day` is an English weekday name: "Monday". */
  schedules: readonly { day: string; active?: boolean; schedule?: readonly AppointmentSlot[] }[];
}

export interface AppointmentSlot extends TimeSlot {
  /** How many bookings the slot takes on one day. Zero or missing: the slot is closed. */
  slotLimit?: number;
}
