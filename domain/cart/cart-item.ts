import type { StoredImage } from '../product/image.ts';
import type { ExtraCharges } from '../product/product.ts';
import type { SubscriptionPlan } from '../subscription/subscription-plan.ts';
import type { ColorSwatch } from '../variants/color-swatch.ts';

/**
 * One line of a cart, users/{uid}/cart/{id}, and later of an order. It is a copy of the product at the moment when it
 * was added, and is brought up to date before anybody pays.
 */
export interface CartItem {
  name: string;
  /** Plain text; of a price list the pack: "500 g". */
  description: string;
  quantity: number;
  img?: StoredImage;
  /** Of an option its own id. A membership has none. */
  productId: string;
  parentProductId?: string;
  /** The shopper's note, and pictures to it. */
  commentMsg: string;
  commentImgs: readonly unknown[];
  /** 0 or null: no limit. */
  maxQty: number | null;
  minQty: number | null;
  /** Percent. */
  gst: number;
  gstExclusive: boolean;
  /** On offer. */
  status: boolean;
  stopWhenNoQty: boolean;
  /** The stock in digits; empty: nobody counts it. */
  totalQty: string;
  hsn: string;
  sku: string;
  barcode: string;
  barcodeNo: string;
  /** Grams, of one. */
  shippingWt: number;
  extraCharges: ExtraCharges;
  isCod: boolean;
  vendorId: string;
  priceSlabs: { active: boolean };
  /** Of one piece or pack. */
  price: number;
  /** The list price, when this line costs less. */
  mrpPrice?: number;
  color?: Partial<ColorSwatch>;
  /** Missing: an ordinary line. "free" comes with the order. */
  orderType?: 'quotation' | 'appointment' | 'subscription' | 'membership' | 'free';
  pack?: CartItemPack;
  /** Percent that the last refresh has taken off. */
  dealDiscount?: number;
  retailDiscount?: number;
  /** Of a membership: what it grants. */
  membershipSettings?: MembershipTerms;
  /** Of a subscription: its plan. */
  subData?: SubscriptionPlan;
}

/** Which entry of a price list the line is. */
export interface CartItemPack {
  weight: string;
  variantType: string;
  price: number;
  /** Of "pieces": the price of one. */
  perPcPrice?: number;
}

/** What members get, and for those who buy a membership the plan that they buy. */
export interface MembershipTerms {
  /** Percent off each order. */
  discount?: number;
  /** Missing: no limit. */
  maxDiscount?: number;
  isDeliveryFree?: boolean;
  deliveryFreeAmount?: number;
  plan?: { discountedPrice?: number; price?: number; months?: number };
}
