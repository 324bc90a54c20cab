import type { AppointmentItem, BookingRequest, BookingResult } from './appointment/appointment.ts';
import type { CartItem } from './cart/cart-item.ts';
import type { ChatSide } from './chat/chat-message.ts';
import type { ChatPresence } from './chat/chat-thread.ts';
import type { WithId } from './cloud/values.ts';
import type { ConnectedServices } from './config/connected-services.ts';
import type { ContactForm } from './feedback/contact-request.ts';
import type { LineCounts } from './order/edit-order.ts';
import type { PaymentAnswer, RefundOutcome } from './order/order-balance.ts';
import type { CouponResult, OrderQuote } from './order/order-quote.ts';
import type { ManualPaymentMode, Order } from './order/order.ts';
import type { ResaleDetails } from './order/resale.ts';
import type { ReturnDetails } from './order/returned-items.ts';
import type { StatusChangeRequest, StatusChangeResult } from './order/status-transitions.ts';
import type { GatewayName } from './payment/gateways.ts';
import type {
  OrderPaymentChoices,
  PaymentRequest,
  PaymentResult,
  StartedPayment,
} from './payment/payment-attempt.ts';
import type { PickDropOrder, PickDropRequest, PickDropResult } from './pick-drop/pick-drop-order.ts';
import type { DirectionsResponse } from './places/directions.ts';
import type { GeocodingResponse, LatLng } from './places/geocoding.ts';
import type { PlaceSuggestion } from './places/place-suggestion.ts';
import type { Rating } from './rating/rating.ts';
import type { NearestRegion, Region } from './region/region.ts';
import type { ProductSearchRequest, ProductSearchResult } from './search/product-search.ts';
import type { SubscriptionRequest } from './subscription/subscription-request.ts';
import type { TimeSlot } from './time/time-slot.ts';
import type { Address } from './user/address.ts';
import type { SignInMode, User } from './user/user.ts';
import type { VendorStatusChange } from './vendor/vendor-order.ts';

interface Success {
  success: boolean;
}

/**
 * The server functions that the app can call: what each takes and returns. The compiler checks both sides: the calls, and
 * the definitions in `backend/modules`.
 */
export interface ServerFunctions {
  /** `date` is written like that of a booking. */
  'appointments-findFullTimes': (day: {
    item: Pick<AppointmentItem, 'id' | 'parentId' | 'variant'>;
    date: string;
  }) => TimeSlot[];
  'appointments-bookAppointment': (request: BookingRequest) => BookingResult;
  /** Does nothing. Every app calls it at its start. */
  'cart-getUpdatedCartProducts': (unused: string) => object;
  'chat-markOrderMessagesRead': (thread: { orderDocId: string; side: ChatSide }) => void;
  'chat-setPresence': (presence: ChatPresence | null) => void;
  'contact-sendRequest': (form: ContactForm & { id: string }) => void;
  'delivery-rejectOrder': (order: { id: string }) => Success;
  'delivery-startDelivery': (delivery: { orderId: number; deliveryLatLng: LatLng }) => StatusChangeResult;
  'location-getAddressFromLatLng': (position: LatLng) => GeocodingResponse;
  'location-getDirections': (route: { origin: LatLng; destination: LatLng }) => DirectionsResponse;
  'location-getLatLng': (order: { deliveryAddress: string; orderId: number }) => GeocodingResponse;
  'location-getLatLngFromAddress': (
    address: Partial<Pick<Address, 'address' | 'city' | 'state' | 'pincode'>>,
  ) => GeocodingResponse;
  'location-getPlacePosition': (place: { placeId: string }) => LatLng | null;
  /** Returns kilometers by vendor id. */
  'location-getVendorDistances': (request: LatLng & { vendors: readonly string[] }) => Record<string, number>;
  'location-suggestPlaces': (search: { query: string }) => readonly PlaceSuggestion[];
  'orders-assignDeliveryAgent': (assignment: { orderId: number; agentId: string }) => Success;
  'orders-changeStatus': (request: StatusChangeRequest) => StatusChangeResult;
  'orders-generateInvoiceByAdmin': (order: { orderId: string }) => { status: string; url?: string };
  /** Returns the ids of the products that cannot be delivered there, because its region does not have them. */
  'orders-findProductsNotInRegion': (cart: {
    products: readonly CartItem[];
    address?: Partial<Address>;
    /** The region that the customer shops in. */
    regionId?: string;
  }) => readonly string[];
  'orders-getDeliveryAgent': (order: { orderId: string }) => Pick<User, 'name' | 'phoneNo'> | null;
  'orders-getNearestStoreRegion': (customer: {
    location: LatLng;
    /** Not read. */
    regions: readonly WithId<Region>[];
  }) => NearestRegion;
  /** Without a cart, as at the start of every app, it returns nothing. */
  'orders-getOrderPaymentDetails': (cart?: {
    address: Partial<Address> & Pick<Address, 'pincode'>;
    products: readonly CartItem[];
    /** Not read. */
    isGstApplicable: boolean;
    /** The region that the customer shops in. */
    regionId?: string;
    customDeliverySettings?: { id?: string };
  }) => OrderQuote;
  /** `orderId`: the document id of the stored order that the products belong to. */
  'orders-manageInventory': (cart: { products: readonly CartItem[]; orderId?: string }) => {
    status: boolean;
  };
  /** `amount` is what the caller has seen as owed. */
  'orders-recordManualRefund': (refund: {
    orderId: number;
    amount: number;
    outcome: RefundOutcome;
  }) => Success;
  /** Records what has come back of a delivered order. A repeated call changes nothing. */
  'orders-returnOrderByAdmin': (
    request: ReturnDetails & {
      order: { id: string };
      /** How much less the order costs because of all returned items, paid or not. See `calcReturnPrice`. */
      refundAmount: number;
    },
  ) => {
    status: boolean;
  };
  'orders-saveResaleData': (resale: ResaleDetails & { orderId: string }) => Success;
  'orders-saveUnavailableProducts': (request: {
    orderId: number;
    unavailable: LineCounts;
  }) => Required<Pick<Order, 'unavailable' | 'unavailablePrice'>>;
  'orders-setPaymentMode': (request: { orderId: number; mode: GatewayName }) => Success;
  'orders-verifyCouponCode': (request: {
    code: string;
    paymentDetails: Pick<OrderQuote, 'quoteId'>;
    /** Not read. */
    userId: string;
    language?: string;
  }) => CouponResult;
  'payments-ac_paymentWithCash': (order: Partial<Order> & { id: string; totalAmountToPaid: number }) => {
    status: 'success';
    orderDocId: string;
  };
  'payments-ac_saveOrderPaymentDetails': (attempt: { attemptId: string; ended?: boolean }) => PaymentResult;
  'payments-completeManualPayment': (payment: {
    order: OrderPaymentChoices;
    mode: ManualPaymentMode;
    /** The URL of the uploaded image. */
    screenshot?: string;
    textDetails?: string;
  }) => PaymentResult;
  'payments-completePaymentWithWallet': (choices: OrderPaymentChoices) => PaymentResult;
  'payments-createOrderCashfree': (request: PaymentRequest) => StartedPayment;
  'payments-getCheckSumApi': (request: PaymentRequest) => StartedPayment;
  'payments-getOfferedGateways': () => GatewayName[];
  'payments-getOrderDetailsCashfree': (attempt: {
    cashfreeOrderId: string;
    ended?: boolean;
  }) => PaymentResult;
  'payments-paymentWithCash': (choices: OrderPaymentChoices) => PaymentResult;
  'payments-payWithStripe': (request: PaymentRequest) => StartedPayment;
  /** `amount` is what the caller has seen as reported. */
  'payments-reviewManualPayment': (review: {
    orderId: number;
    amount: number;
    answer: PaymentAnswer;
  }) => Success;
  'payments-saveOrderPaymentDetails': (attempt: { attemptId: string; ended?: boolean }) => PaymentResult;
  /** `requestId` is an idempotency key: a call that repeats it sends no second note. */
  'payments-sendPaymentRequest': (order: { orderId: number; requestId?: string }) => PaymentResult;
  'payments-startPayment': (request: PaymentRequest) => StartedPayment;
  'payments-updatePaymentComplete': (payment: {
    orderId: number;
    /** Missing: all that is due. */
    amount?: number;
    /** What the caller has seen as recorded before. See `recordedByHand`. */
    recorded?: number;
  }) => PaymentResult;
  'payments-updateUserWalletAmount': (order: { orderId: string }) => PaymentResult;
  'pickDrop-createOrder': (request: PickDropRequest) => PickDropResult;
  'pickDrop-getPickDropCost': (job: { obj: Pick<PickDropOrder, 'pickup' | 'drop'> }) => number;
  'products-acceptPriceRequest': (uid: string) => { status: 'accepted' | 'not_found' };
  'products-makeCopies': (request: { copies: number; product: { id: string }; requestId: string }) => Success;
  'products-sendPriceRequest': (uid: string) => { status: 'sent' | 'already_sent' };
  'push-getSandboxToken': () => string | null;
  'ratings-checkProductBought': (product: { productId: string }) => {
    isBought: boolean;
    isReviewed: boolean;
  };
  'ratings-submitOrderRating': (review: Pick<Rating, 'rating' | 'review'> & { orderId: string }) => Success;
  'ratings-submitRating': (
    review: Pick<Rating, 'rating' | 'review' | 'userName'> & {
      productId: string;
      line?: { orderId: string; index: number };
    },
  ) => Success;
  'referral-canEarnReward': () => boolean;
  'search-findProducts': (request: ProductSearchRequest) => ProductSearchResult;
  'settings-getConnectedServices': () => ConnectedServices;
  'subscriptions-payWithCash': (request: { requestId: string; plan: SubscriptionRequest }) => {
    subscriptionId: string;
  };
  'subscriptions-remove': (subscription: { id: string }) => Success;
  'users-cancelOrder': (order: { orderId: string }) => Success;
  'users-checkUserExistenceByPhone': (phoneNo: string) => { isExist: boolean; mode?: SignInMode };
  'users-completeOrder': (order: { uid: string; orderId: string }) => Success;
  'users-deleteProductFromChatAndOrders': (line: {
    orderId: string;
    messageId: string;
    productId: string;
  }) => Success;
  'users-generateReferralLinkForSingleUser': (uid: string) => { status: boolean; referralLink: string };
  'users-getUserOrders': (uid: string) => WithId<Order>[];
  'vendors-setVendorStatus': (change: VendorStatusChange & { orderDocId: string }) => Success;
  /** `txnId` is an idempotency key: a call that repeats it changes nothing. */
  'wallet-addMoneyToSingleUserWallet': (credit: {
    uid: string;
    amount: number;
    txnId?: string;
    type: 'wallet' | 'cashback';
    storeName?: string;
  }) => { status: boolean };
  'wallet-addMoneyToWalletByUser': (attempt: { attemptId: string; ended?: boolean }) => PaymentResult;
  'wallet-chargeUser': (charge: { uid: string; amount: number; txnId?: string; message: string }) => {
    status: boolean;
  };
  'wallet-orderPaymentWithWallet': (choices: OrderPaymentChoices) => PaymentResult;
}

/**
 * Functions that only answer a question, and those that change a record, but succeed without changing it again if they are
 * repeated. The app sends them again after a lost response, as it does with reads and writes: otherwise it would report a failure
 * of what the server has carried out.
 */
export const repeatableFunctions: readonly string[] = [
  'appointments-bookAppointment',
  'appointments-findFullTimes',
  'contact-sendRequest',
  'delivery-rejectOrder',
  'delivery-startDelivery',
  'orders-assignDeliveryAgent',
  'orders-changeStatus',
  'orders-findProductsNotInRegion',
  'orders-generateInvoiceByAdmin',
  'orders-getDeliveryAgent',
  'orders-getNearestStoreRegion',
  'orders-getOrderPaymentDetails',
  'orders-returnOrderByAdmin',
  'orders-saveResaleData',
  'orders-saveUnavailableProducts',
  'orders-verifyCouponCode',
  'payments-ac_paymentWithCash',
  'payments-completeManualPayment',
  'payments-completePaymentWithWallet',
  'payments-getOfferedGateways',
  'payments-paymentWithCash',
  'payments-sendPaymentRequest',
  'payments-updatePaymentComplete',
  'pickDrop-createOrder',
  'products-acceptPriceRequest',
  'products-makeCopies',
  'ratings-checkProductBought',
  'ratings-submitOrderRating',
  'ratings-submitRating',
  'referral-canEarnReward',
  'search-findProducts',
  'settings-getConnectedServices',
  'subscriptions-payWithCash',
  'subscriptions-remove',
  'users-checkUserExistenceByPhone',
  'users-getUserOrders',
  'vendors-setVendorStatus',
  'wallet-addMoneyToSingleUserWallet',
  'wallet-chargeUser',
  'wallet-orderPaymentWithWallet',
] satisfies (keyof ServerFunctions)[];
