import type { ChatSide } from '../chat/chat-message.ts';
import type { ProductPath } from '../cart/product-path.ts';
import type { GatewayName } from '../payment/gateways.ts';
import type { Rating } from '../rating/rating.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import type { Address } from '../user/address.ts';
import type { PhoneVerification } from '../user/verified-phone.ts';
import type { GstBreakdown, OrderLine } from './order-line.ts';
import type { OrderStatus } from './order-status.ts';
import type { OrderResale } from './resale.ts';

export type { OrderStatus };

/**
 * orders/{id}. Only the server writes the fields marked "server-managed". `isPhoneVerified` is about the number in the
 * address.
 */
export interface Order extends OrderAmounts, PhoneVerification {
  /** Server-managed: the order number shown to users. Null until the order is stored. */
  orderId: number | null;
  status: OrderStatus;
  createdAt: Date;
  userId: string;
  userName: string;
  /** The id of the chat message that announces this order. */
  msgId: string;
  discount: 0;
  /** The name of the region that the order is delivered in, and the vendor that serves it. Empty: none. */
  region: string;
  vendorId: string;
  /** The id of the region. Missing if there is none. */
  regionId?: string;
  orderType?: 'quotation' | 'subscription';
  /** Server-managed: the first day of the subscriptions that the order has bought, until one of their days has an order. */
  firstDeliveryOn?: Date;
  /** Server-managed: set on each delivery of a subscription. */
  subscription?: {
    id: string;
    /** The document id of the order that bought the subscription, and how much of this one's price it has covered. */
    purchaseOrderId?: string;
    funded?: number;
  };
  /** The customer pays immediately, without waiting for the shop to confirm. */
  autoConfirmOrder: boolean;
  metaData: { source: 'android' | 'ios'; inventoryManaged: true };

  products: readonly OrderLine[];
  /** The ids of the offers that added a free product. */
  freeProductsAdded?: readonly string[];

  address: Address;
  billingAddress: Address;
  /** The coordinates of the address, if known. */
  deliveryLatLng?: { lat: number; lng: number };
  /** Empty for non-business customers. */
  customerGstNo: string;
  /** Empty: no date was chosen. */
  scheduledDate: Date | string;
  scheduledTime: TimeSlot | '';
  /** An empty object: the order is delivered, not picked up. */
  storePickupObj: { storeAddress?: Readonly<Record<string, unknown>>; charges?: number };
  instantDelivery: { selected: boolean; time?: string };
  estimatedDeliveryTime: string;

  payment: OrderPayment;
  /**
   * Server-managed: what the customer says they have paid outside the app. It is no money until staff accept it, and is
   * removed with their answer. The order goes on meanwhile, and is unpaid.
   */
  claim?: PaymentClaim;
  partialPayment?: PartialPayment;
  walletAmount?: number;
  cashbackAmount?: number;
  uploadedDoc?: { name: string; uploads: readonly { url: string }[] };

  /** Server-managed: how many messages about the order each side has not read. */
  unreadMessages?: Partial<Record<ChatSide, number>>;
  cancelData?: { reason: string; by: string };
  message?: string;
  deliveryAgentId?: string;
  deliveryStatus?: 'notStarted' | 'inProgress' | 'delivered' | 'rejected';
  /** Server-managed: a "rejected" order that its agent did not reject, but can no longer deliver. */
  isAgentUnavailable?: true;
  /** One of the custom labels that agents list orders by. It is set outside the app. */
  label?: string;

  /** Server-managed: when the order reached each status. */
  timeline?: Partial<Record<OrderStatus, { time: Date }>>;
  /** Server-managed: the fulfillment status per vendor. */
  vendors?: readonly { id: string; status: string; vendor?: { name: string } }[];
  /** Server-managed: all vendors with access to the order. */
  vendorIds?: readonly string[];
  /** The id of the chosen custom delivery option. Missing or empty: standard delivery. */
  deliveryOption?: string;
  /** Server-managed: the id of the latest gateway payment attempt. */
  paymentAttemptId?: string;
  /** Server-managed. */
  ledger?: OrderLedger;
  /** Server-managed. */
  invoice?: { status: string; url: string };
  creditNote?: { status: string; url: string };
  /** The customer's review of the order. */
  rating?: Pick<Rating, 'rating' | 'review' | 'createdAt' | 'photos'>;
  /** The image of the customer's signature. */
  userSignUrl?: string;
  resale?: OrderResale;
  /** The unavailable quantity per line, keyed by its index in `products`. */
  unavailable?: Readonly<Record<string, number>>;
  unavailablePrice?: number;
  /** The part of `unavailablePrice` that is refunded on delivery instead of being taken off the total. */
  unavailableRefund?: number;
  /** How many items of each line have come back, keyed like `unavailable`. A membership or a subscription is one item. */
  returned?: Readonly<Record<string, number>>;
  /** What the order costs less because of them, as staff have decided. */
  returnedPrice?: number;
}

/** What an order tells the customer about its delivery time. */
export type DeliveryPromise = Pick<
  Order,
  'scheduledDate' | 'scheduledTime' | 'instantDelivery' | 'estimatedDeliveryTime'
>;

/** What has been reserved and charged for an order, so that nothing is reserved, released or refunded twice. */
export interface OrderLedger {
  stock: readonly StockReservation[];
  /** The ids of the coupon and of the free-product offers whose usage was counted. */
  coupon: string;
  freeProducts: readonly string[];
  /** The delivery slot that the order was counted in. */
  slot: (TimeSlot & { date: Date }) | null;
  /**
   * The units that others had bought between a failed payment and the report that the order was paid. The order can be
   * confirmed only once they are in stock again or marked as unavailable.
   */
  soldOut?: readonly StockReservation[];
  /** What the shop has received for the order. Missing: nothing. */
  paid?: PaidAmounts;
  /** The part of `paid` that has moved to the deliveries of the order's subscriptions. Set with the first delivery. */
  transferred?: PaidAmounts;
  /** How many units of each subscription have an order of their own, keyed by the index of its line. */
  ordered?: Readonly<Record<string, number>>;
  /** The price of returned or unavailable items of these deliveries that had not been paid. It is no longer due. */
  notDue?: number;
  /** The part of `paid` that has gone back to the customer. */
  returned?: PaidAmounts;
  refunded?: OrderRefunds;
  /** Set once the order has earned its rewards, or none, so that a second payment earns no more. */
  rewarded?: true;
  /**
   * What the customer has paid outside the app although it was not due, for example for an order that was paid or called off. Staff
   * still have to give it back.
   */
  paidTwice?: number;
}

export interface PaidAmounts {
  wallet?: number;
  cashback?: number;
  /** Captured by a gateway. */
  online?: number;
  /** Only reported: cash that was recorded as collected, and payments outside the app. Staff return it by hand. */
  other?: number;
}

/** What was refunded on which occasion. */
export interface OrderRefunds {
  /** For unavailable items. */
  onDelivery?: number;
  onReturn?: number;
  /** When the order was cancelled or rejected. */
  onCancellation?: number;
  /** Returned by staff outside the app. */
  byHand?: number;
  /** Credited to the wallet, because the customer had sent it for an order that was already paid. */
  secondPayment?: number;
}

export interface StockReservation {
  product: ProductPath;
  /** The `weight` of the pack. Empty if the product has no packs. */
  pack: string;
  units: number;
}

/** An order's price breakdown. */
export interface OrderAmounts {
  /** The sum of the line subtotals. "Pieces" are priced per pack. */
  productsPrice: number;
  totalMrp: number;
  discountOnMrp: number;
  couponId: string;
  couponName: string;
  couponDiscount: number;
  membershipDiscount: number;
  /** The total tax. */
  defaultGst: number;
  /** 0 for free delivery or store pickup. */
  delivery?: number;
  deliveryGstObj: GstBreakdown;
  extraChargeOnOrder?: { name: string; charge: number };
  extraChargeOnPayment?: { name: string; charge: number };
  /** Before wallet and cashback. */
  totalAmountToPaid: number;
}

export type PaymentMode = GatewayName | 'cash' | 'wallet' | 'upiManual' | 'custom';

export interface OrderPayment {
  /** The order is paid. For cash on delivery: the cash was collected. */
  completed: boolean;
  mode: PaymentMode | null;
  details: Readonly<Record<string, unknown>> | null;
  status?: 'pending' | 'completed' | 'failed';
  /** Proof of a payment that staff verify manually. */
  screenshot?: string;
  optionName?: string;
  textDetails?: string;
}

/** The modes that take place outside the app, so that only people can tell whether the money has arrived. */
export type ManualPaymentMode = 'upiManual' | 'custom';

export interface PaymentClaim extends Pick<OrderPayment, 'screenshot' | 'optionName' | 'textDetails'> {
  mode: ManualPaymentMode;
  amount: number;
  /** What the customer wants to pay from the wallet. */
  walletAmount: number;
  cashbackAmount: number;
}

/** Part of the total is paid online, the rest on delivery. */
export interface PartialPayment {
  status: boolean;
  cod: number;
  online: { amount: number; completed: boolean; mode?: PaymentMode };
}
