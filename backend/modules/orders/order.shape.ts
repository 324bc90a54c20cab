import { isPlainObject } from '#domain/cloud/canonical-json';
import type { Order } from '#domain/order/order';
import { orderStatuses } from '#domain/order/order-status';
import type { AllFieldValidators } from '#backend/engine/access/field-rules';
import {
  isAmount,
  isBoolean,
  isDate,
  isNumber,
  isPercent,
  isText,
  listOf,
  mapOf,
  nullable,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';

const isTax = objectWith({ value: isPercent, total: isNumber });
const isCharge = objectWith({ name: isText, charge: isAmount });
const isSlot = objectWith({ start: isText, end: isText });
const isDocument = objectWith({ status: isText, url: isText });

/** A membership has no product, and the lines of a quotation lack what a cart would add. */
const isLine = objectWith({
  productId: optional(isText),
  quantity: isAmount,
  price: isAmount,
  mrpPrice: optional(isAmount),
  gst: optional(isPercent),
  gstObj: isTax,
  extraCharges: optional(objectWith({ charge: optional(isAmount) })),
});

/** orders/{id}. The command line prices quotations and labels orders. */
export const orderFields: AllFieldValidators<Order> = {
  orderId: nullable(isNumber),
  status: oneOf(...orderStatuses),
  createdAt: isDate,
  userId: isText,
  userName: isText,
  isPhoneVerified: isBoolean,
  msgId: isText,
  discount: oneOf(0),
  region: isText,
  regionId: isText,
  vendorId: isText,
  orderType: oneOf('quotation', 'subscription'),
  firstDeliveryOn: isDate,
  subscription: objectWith({ id: isText, funded: optional(isAmount) }),
  autoConfirmOrder: isBoolean,
  metaData: isPlainObject,

  products: listOf(isLine, 1000),
  freeProductsAdded: listOf(isText),
  productsPrice: isAmount,
  totalMrp: isAmount,
  discountOnMrp: isAmount,
  couponId: isText,
  couponName: isText,
  couponDiscount: isAmount,
  membershipDiscount: isAmount,
  defaultGst: isAmount,
  delivery: isAmount,
  deliveryGstObj: isTax,
  extraChargeOnOrder: isCharge,
  extraChargeOnPayment: isCharge,
  totalAmountToPaid: isAmount,
  walletAmount: isAmount,
  cashbackAmount: isAmount,

  address: isPlainObject,
  billingAddress: isPlainObject,
  deliveryLatLng: objectWith({ lat: isNumber, lng: isNumber }),
  customerGstNo: isText,
  scheduledDate: value => isDate(value) || isText(value),
  scheduledTime: value => value === '' || isSlot(value),
  storePickupObj: isPlainObject,
  instantDelivery: objectWith({ selected: isBoolean, time: optional(isText) }),
  estimatedDeliveryTime: isText,
  deliveryOption: isText,
  deliveryAgentId: isText,
  deliveryStatus: oneOf('notStarted', 'inProgress', 'delivered', 'rejected'),
  isAgentUnavailable: isBoolean,
  label: isText,

  payment: objectWith({ completed: isBoolean }),
  claim: isPlainObject,
  partialPayment: objectWith({ status: isBoolean, cod: isAmount, online: objectWith({ amount: isAmount }) }),
  paymentAttemptId: isText,
  ledger: isPlainObject,
  uploadedDoc: isPlainObject,
  unreadMessages: mapOf(isAmount),
  cancelData: objectWith({ reason: isText }),
  message: isText,
  timeline: mapOf(objectWith({ time: isDate })),
  vendors: listOf(objectWith({ id: isText, status: isText }), 1000),
  vendorIds: listOf(isText, 1000),
  invoice: isDocument,
  creditNote: isDocument,
  rating: isPlainObject,
  userSignUrl: isText,
  resale: isPlainObject,
  unavailable: mapOf(isAmount),
  unavailablePrice: isAmount,
  unavailableRefund: isAmount,
  returned: mapOf(isAmount),
  returnedPrice: isAmount,
};
