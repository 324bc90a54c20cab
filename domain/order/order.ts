import type { TimeSlot } from '../time/time-slot.ts';
import type { Address } from '../user/address.ts';
import type { GstBreakdown, OrderLine } from './order-line.ts';

export const orderStatuses = [
  'Pending',
  'Rejected',
  'Confirmed',
  'Cancelled',
  'Dispatched',
  'Delivered',
  'Returned',
] as const;
export type OrderStatus = (typeof orderStatuses)[number];

/** orders/{id}. Fields marked "backend" are written by nobody else. */
export interface Order extends OrderAmounts {
  /** Backend: the number by which people call it. Null for the moment until it is stored. */
  orderId: number | null;
  status: OrderStatus;
  createdAt: Date;
  userId: string;
  userName: string;
  /** The note in the shopper's conversation that tells of this order. */
  msgId: string;
  discount: 0;
  /** The name of the shopper's region, and who serves it. Empty: none. */
  region: string;
  vendorId: string;
  orderType?: 'quotation' | 'subscription';
  /** The shopper pays at once, without waiting for the shop to confirm. */
  autoConfirmOrder: boolean;
  metaData: { source: 'android' | 'ios'; inventoryManaged: true };

  products: readonly OrderLine[];
  /** The offers by which a free line has come. */
  freeProductsAdded?: readonly string[];

  address: Address;
  billingAddress: Address;
  /** Where the address lies, when that is known. */
  deliveryLatLng?: { lat: number; lng: number };
  /** Empty for private people. */
  customerGstNo: string;
  /** Empty: none was chosen. */
  scheduledDate: Date | string;
  scheduledTime: TimeSlot | '';
  /** An empty record: it is delivered. */
  storePickupObj: { storeAddress?: Readonly<Record<string, unknown>>; charges?: number };
  instantDelivery: { selected: boolean; time?: string };
  estimatedDeliveryTime: string;

  payment: OrderPayment;
  partialPayment?: PartialPayment;
  walletAmount?: number;
  cashbackAmount?: number;
  uploadedDoc?: { name: string; uploads: readonly { url: string }[] };

  cancelData?: { reason: string; by: string };
  message?: string;
  deliveryAgentId?: string;
  deliveryStatus?: 'notStarted' | 'inProgress' | 'delivered' | 'rejected';

  /** Backend: when it reached each status. */
  timeline?: Partial<Record<OrderStatus, { time: Date }>>;
  /** Backend: each seller's part of the work. */
  vendors?: readonly { id: string; status: string; vendor?: { name: string } }[];
  /** Backend: all sellers who see something of it. */
  vendorIds?: readonly string[];
  /** Backend: the way of delivery that was chosen; missing: the shop's ordinary one. */
  deliveryOption?: string;
  /** Backend. */
  ledger?: OrderLedger;
  /** Backend. */
  invoice?: { status: string; url: string };
  /** How many of a line cannot be had, by its place in `products`. */
  unavailable?: Readonly<Record<string, number>>;
  unavailablePrice?: number;
}

/** What has really been moved for an order, so that nothing is taken or given back twice. */
export interface OrderLedger {
  stock: readonly StockReservation[];
  /** Counted as used: the id of a coupon, and the offers of free products. */
  coupon: string;
  freeProducts: readonly string[];
  /** Counted among the orders of a day's slot. */
  slot: (TimeSlot & { date: Date }) | null;
  /** Taken from the shopper, and not given back. Missing: nothing. */
  paid?: { wallet?: number; cashback?: number; online?: number; other?: number };
}

export interface StockReservation {
  /** The path of the product or option. */
  product: string;
  /** The `weight` of the pack; empty: the product itself. */
  pack: string;
  units: number;
}

/** What an order costs. */
export interface OrderAmounts {
  /** The lines at what they cost; "pieces" by their pack. */
  productsPrice: number;
  totalMrp: number;
  discountOnMrp: number;
  couponId: string;
  couponName: string;
  couponDiscount: number;
  membershipDiscount: number;
  /** All tax in it. */
  defaultGst: number;
  /** 0 when it is free or picked up. */
  delivery?: number;
  deliveryGstObj: GstBreakdown;
  extraChargeOnOrder?: { name: string; charge: number };
  extraChargeOnPayment?: { name: string; charge: number };
  /** Before wallet and cashback. */
  totalAmountToPaid: number;
}

export type PaymentMode =
  'razorpay' | 'paytm' | 'stripe' | 'paypal' | 'cashfree' | 'cash' | 'wallet' | 'upiManual' | 'custom';

export interface OrderPayment {
  /** It is paid; with cash: the cash was collected. */
  completed: boolean;
  mode: PaymentMode | null;
  details: Readonly<Record<string, unknown>> | null;
  status?: 'pending' | 'completed' | 'failed';
  /** The proof of a payment that nobody but the shop can check. */
  screenshot?: string;
  optionName?: string;
  textDetails?: string;
}

/** A part is paid online, the rest on delivery. */
export interface PartialPayment {
  status: boolean;
  cod: number;
  online: { amount: number; completed: boolean };
}
