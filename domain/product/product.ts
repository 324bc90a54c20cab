import type { ColorSwatch } from '../variants/color-swatch.ts';
import type { RatingSummary } from '../rating/rating.ts';
import type { StoredImage } from './image.ts';
import type { Deal } from './deal.ts';

/**
 * What the shop sells, products/{id}. Fields with a question mark may be missing in any record. Those marked "backend"
 * are written by nobody else.
 */
export interface Product {
  prodName: string;
  /** In small letters; searches by the beginning of a name, and lists from A to Z, go by it. */
  nameToSearch: string;
  /** Rich text. */
  prodDesc: string;
  searchKeywords?: readonly string[];
  productCode?: string;
  hsnCode?: string;
  barcodeNo?: string;
  /** The address of its picture. */
  barcode?: string;

  /** The list price. A product with a price list has none of its own. */
  prodPrice: number | null;
  /** What it costs; of a price list, the lowest. */
  discountedPrice: number | null;
  /** Percent off the list price; of a price list, the highest. */
  discount: number;
  /** What the shop paid. Shoppers never get to see it. */
  purchasePrice?: number | null;
  /** Percent. */
  gst?: number | null;
  /** The tax comes on top of the price. */
  gstExclusive?: boolean;
  /** Percent off the list price for retailers. */
  retailDiscount?: number;
  extraCharges?: ExtraCharges;
  /** False: this must be paid before it is delivered. */
  isCod?: boolean;
  priceSlabs?: PriceSlabs;

  /** Sold in the packs or kinds of `priceList`. */
  isPriceList?: boolean;
  /** "pieces": the prices of the list are those of one piece. */
  variantType?: string;
  priceList?: readonly PriceListEntry[];
  variantGroups?: { active: boolean; groups: readonly { name: string; variants: readonly string[] }[] };

  /** Digits; empty: nobody counts them. */
  productQty?: string;
  /** Not sold any more when none are left. */
  stopWhenNoQty?: boolean;
  minQty?: number | null;
  /** 0 is no limit, too. */
  maxQty?: number | null;
  /** Grams. */
  shippingWeight?: number | null;

  coverPic?: StoredImage;
  images?: readonly StoredImage[];
  /** An empty record: none. */
  color?: Partial<ColorSwatch>;

  /** Ids of categories and subcategories. In records of the search: their names. */
  categories: readonly string[];
  brands: readonly string[];
  filters?: Readonly<Record<string, readonly string[]>>;

  /** Empty: the shop's own. */
  vendorId?: string;
  /** Backend. */
  vendorName?: string;
  /** Only on vendors' products. */
  approved?: boolean;
  /** Backend. */
  inactiveByVendor?: boolean;

  /** On offer. A record without it is. */
  status?: boolean;
  /** Backend: the kinds of this product that have a record of their own. */
  options?: readonly OptionSummary[];
  /** "quotation": the price is settled for each order. "appointment": booked, not bought. */
  productType?: 'quotation' | 'appointment';
  appointment?: AppointmentPlans;
  subscription?: SubscriptionTerms;
  deal?: Deal;
  /** Backend. */
  rating?: RatingSummary;
  /** Backend. Without it the product cannot be shared. It begins where the shop's own address ends. */
  dynamicLink?: string;
  createdAt: Date;
  updatedAt?: Date;
  /** Its place in lists, newest first. */
  sortedAt: Date;

  /** "child" on an option, and on what the search finds of it. */
  ptype?: 'parent' | 'child';
  parentId?: string;
}

/** One pack or kind in which a product is sold. */
export interface PriceListEntry {
  /** How it is called: "500 g", "Red". Of "pieces", how many are in it. */
  weight: string;
  price: number;
  discountedPrice: number | null;
  /** Digits, as the product's `productQty`. */
  totalQuantity: string;
  shippingWeight?: number | null;
  purchasePrice?: number | null;
  barcode?: string;
  barcodeNo?: string;
  /** When it is there, even empty, it stands in place of the product's. */
  sku?: string;
  /** Of "pieces", shown in place of the number. */
  name?: string;
  images?: readonly StoredImage[];
}

/** A price for whoever takes many. Both ends of `qty` count. */
export interface PriceSlab {
  qty: readonly [from: number, to: number];
  price: number;
  mrp: number;
}

export interface PriceSlabs {
  active: boolean;
  singleSlabs?: readonly PriceSlab[];
  /** By the `weight` of the entry. */
  variantSlabs?: Readonly<Record<string, readonly PriceSlab[]>>;
}

export interface ExtraCharges {
  active?: boolean;
  charge: number;
  /** For each piece; otherwise once. */
  chargeAllQty?: boolean;
  label?: string;
}

export interface OptionSummary {
  optionId: string;
  color?: Partial<ColorSwatch>;
  /** An address. */
  coverPic: string;
}

/** Percent off the list price for those who take it regularly. */
export interface SubscriptionTerms {
  isAllowed: boolean;
  dailyDiscount: number | null;
  weeklyDiscount: number | null;
  monthlyDiscount: number | null;
}

export interface AppointmentPlans {
  schedules: {
    single?: AppointmentPlan;
    variant?: readonly (AppointmentPlan & { name: string })[];
  };
}

export interface AppointmentPlan {
  maxDays: number;
  schedules: readonly unknown[];
}
