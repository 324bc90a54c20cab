import { ApiError } from '#domain/cloud/api-error';
import type { Callable, CallContext } from '#backend/modules/callable';
import { bookAppointment } from '#backend/modules/appointments/book-appointment.function';
import { getUpdatedCartProducts } from '#backend/modules/cart/get-updated-cart-products.function';
import { getSandboxToken } from '#backend/modules/chat/get-sandbox-token.function';
import { setChatPresence } from '#backend/modules/chat/set-chat-presence.function';
import { rejectDelivery, startDelivery } from '#backend/modules/delivery/agent-actions.function';
import { generateInvoiceByAdmin } from '#backend/modules/invoices/generate-invoice.function';
import { getAddressFromLatLng } from '#backend/modules/location/get-address-from-lat-lng.function';
import { getDirections } from '#backend/modules/location/get-directions.function';
import { getLatLngFromAddress } from '#backend/modules/location/get-lat-lng-from-address.function';
import { getLatLng } from '#backend/modules/location/get-lat-lng.function';
import { getVendorDistances } from '#backend/modules/location/get-vendor-distances.function';
import { getPlacePosition, suggestPlaces } from '#backend/modules/location/place-search.functions';
import { getNearestStoreRegion } from '#backend/modules/location/get-nearest-store-region.function';
import { getDeliveryAgent } from '#backend/modules/orders/get-delivery-agent.function';
import { subscribeWithCash } from '#backend/modules/subscriptions/pay-with-cash.function';
import { saveResaleData } from '#backend/modules/orders/save-resale-data.function';
import { getOrderPaymentDetails } from '#backend/modules/orders/get-order-payment-details.function';
import { manageInventory } from '#backend/modules/orders/manage-inventory.function';
import { changeStatus } from '#backend/modules/orders/status/change-status.function';
import {
  assignDeliveryAgent,
  saveUnavailableProducts,
  setPaymentMode,
} from '#backend/modules/orders/status/edit-order.function';
import { returnOrderByAdmin } from '#backend/modules/orders/status/return-order.function';
import { verifyCouponCode } from '#backend/modules/orders/verify-coupon-code.function';
import {
  ac_saveOrderPaymentDetails,
  addMoneyToWalletByUser,
  getOrderDetailsCashfree,
  saveOrderPaymentDetails,
} from '#backend/modules/payments/attempts/check-payment.function';
import { getOfferedGateways } from '#backend/modules/payments/attempts/offered-gateways.function';
import {
  createOrderCashfree,
  getCheckSumApi,
  payWithStripe,
  startPayment,
} from '#backend/modules/payments/attempts/start-payment.function';
import { ac_paymentWithCash, paymentWithCash } from '#backend/modules/payments/order/cash.function';
import {
  completeManualPayment,
  updateUserWalletAmount,
} from '#backend/modules/payments/order/manual-payment.function';
import {
  completePaymentWithWallet,
  orderPaymentWithWallet,
} from '#backend/modules/payments/order/wallet-payment.function';
import {
  sendPaymentRequest,
  updatePaymentComplete,
} from '#backend/modules/payments/order/staff-payment.function';
import {
  checkProductBought,
  submitOrderRating,
  submitRating,
} from '#backend/modules/ratings/ratings.function';
import { createPickDropOrder } from '#backend/modules/pick-drop/create-pick-drop-order.function';
import { getPickDropCost } from '#backend/modules/pick-drop/get-pick-drop-cost.function';
import { makeCopies } from '#backend/modules/catalog/make-copies.function';
import { acceptPriceRequest } from '#backend/modules/catalog/accept-price-request.function';
import { sendContactRequest } from '#backend/modules/feedback/send-contact-request.function';
import { sendPriceRequest } from '#backend/modules/catalog/send-price-request.function';
import { findProducts } from '#backend/modules/catalog/find-products.function';
import { checkUserExistenceByPhone } from '#backend/modules/users/check-user-existence-by-phone.function';
import { getUserOrders } from '#backend/modules/users/get-user-orders.function';
import {
  cancelOrderCopy,
  completeOrderCopy,
  deleteProductFromOrderCopy,
} from '#backend/modules/users/order-copies.function';
import { generateReferralLinkForSingleUser } from '#backend/modules/users/generate-referral-link-for-single-user.function';
import { setVendorStatus } from '#backend/modules/vendors/set-vendor-status.function';
import { addMoneyToSingleUserWallet, chargeUser } from '#backend/modules/wallet/adjust-wallet.function';

/** The functions that clients can call by name. */
export const callables: readonly Callable[] = [
  addMoneyToSingleUserWallet,
  chargeUser,
  ac_paymentWithCash,
  ac_saveOrderPaymentDetails,
  addMoneyToWalletByUser,
  assignDeliveryAgent,
  bookAppointment,
  changeStatus,
  checkProductBought,
  acceptPriceRequest,
  checkUserExistenceByPhone,
  completeManualPayment,
  completePaymentWithWallet,
  createOrderCashfree,
  createPickDropOrder,
  findProducts,
  generateInvoiceByAdmin,
  generateReferralLinkForSingleUser,
  getAddressFromLatLng,
  getCheckSumApi,
  getDeliveryAgent,
  getDirections,
  getLatLng,
  getLatLngFromAddress,
  getNearestStoreRegion,
  getOfferedGateways,
  getOrderDetailsCashfree,
  getOrderPaymentDetails,
  getPlacePosition,
  getPickDropCost,
  getSandboxToken,
  getUpdatedCartProducts,
  getUserOrders,
  cancelOrderCopy,
  completeOrderCopy,
  deleteProductFromOrderCopy,
  getVendorDistances,
  makeCopies,
  manageInventory,
  orderPaymentWithWallet,
  paymentWithCash,
  payWithStripe,
  rejectDelivery,
  returnOrderByAdmin,
  saveOrderPaymentDetails,
  saveResaleData,
  sendPaymentRequest,
  saveUnavailableProducts,
  sendPriceRequest,
  sendContactRequest,
  setChatPresence,
  setPaymentMode,
  startDelivery,
  setVendorStatus,
  startPayment,
  submitOrderRating,
  submitRating,
  suggestPlaces,
  subscribeWithCash,
  updatePaymentComplete,
  updateUserWalletAmount,
  verifyCouponCode,
];

const byName = new Map(callables.map(callable => [callable.name, callable]));

/** Checks the caller's access and runs the named function. Throws an ApiError if it is unknown or not allowed. */
export async function callFunction(name: string, argument: unknown, context: CallContext): Promise<unknown> {
  const callable = byName.get(name);
  if (!callable) throw new ApiError('not-found', `Unknown function: ${name}`);
  const { caller } = context;
  if (!callable.allow(caller))
    throw new ApiError(caller.uid ? 'denied' : 'signed-out', `Not allowed to call ${name}`);
  return callable.run(argument, context);
}
