import type { StoredImage } from '../product/image.ts';
import type { ExtraCharges } from '../product/product.ts';
import type { SubscriptionPlan } from '../subscription/subscription-plan.ts';
import type { ColorSwatch } from '../variants/color-swatch.ts';

/** The most characters of a customer's note on an item. */
export const MAX_NOTE_LENGTH = 2000;

/**
 * A cart line, users/{uid}/cart/{id}, which later becomes an order line. It is a snapshot of the product taken when
 * it was added, and is refreshed before payment.
 */
export interface CartItem {
  name: string;
  /** Plain text. For a price list entry, the pack name: "500 g". */
  description: string;
  quantity: number;
  img?: StoredImage;
  /** The id of the product, or of the option if the line is one. Empty for a membership. */
  productId: string;
  parentProductId?: string;
  /** The customer's note and its attached images. */
  commentMsg: string;
  commentImgs: readonly StoredImage[];
  /** 0 or null: no limit. */
  maxQty: number | null;
  minQty: number | null;
  /** Percent. */
  gst: number;
  gstExclusive: boolean;
  /** The product is available for sale. */
  status: boolean;
  stopWhenNoQty: boolean;
  /** The stock as a numeric string. Empty: stock is not tracked. */
  totalQty: string;
  hsn: string;
  sku: string;
  barcode: string;
  barcodeNo: string;
  /** Grams per unit. */
  shippingWt: number;
  /** Missing on membership lines. */
  extraCharges?: ExtraCharges;
  isCod: boolean;
  vendorId: string;
  /** Missing on membership and subscription lines. */
  priceSlabs?: { active: boolean };
  /** Per piece or pack. */
  price: number;
  /** The list price. Set only when the line is discounted. */
  mrpPrice?: number;
  color?: Partial<ColorSwatch>;
  /** Missing for a regular line. "free" is a free product added to the order. */
  orderType?: 'quotation' | 'appointment' | 'subscription' | 'membership' | 'free';
  pack?: CartItemPack;
  /** The discount percentage applied by the last refresh. */
  dealDiscount?: number;
  retailDiscount?: number;
  /** For a membership: its benefits. */
  membershipSettings?: MembershipTerms;
  /** For a subscription: its plan. */
  subData?: SubscriptionPlan;
}

/** The price list entry that a line refers to. */
interface CartItemPack {
  weight: string;
  variantType: string;
  price: number;
  /** For the variant type "pieces": the price per piece. */
  perPcPrice?: number;
}

/** Membership benefits and, when a membership is being bought, the selected plan. */
export interface MembershipTerms {
  name?: string;
  /** Percent off each order. */
  discount?: number;
  /** Missing: no limit. */
  maxDiscount?: number;
  isDeliveryFree?: boolean;
  deliveryFreeAmount?: number;
  plan?: { discountedPrice?: number; price?: number; months?: number };
}
