import { ApiError } from '#domain/cloud/api-error';
import type { ServerFunctions } from '#domain/functions';
import type { Callable, CallContext } from '#backend/modules/callable';
import { bookAppointment, findFullTimes } from '#backend/modules/appointments/book-appointment.function';
import { getUpdatedCartProducts } from '#backend/modules/cart/get-updated-cart-products.function';
import { getSandboxToken } from '#backend/modules/chat/get-sandbox-token.function';
import { markOrderMessagesRead } from '#backend/modules/chat/mark-order-messages-read.function';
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
import { checkRegions } from '#backend/modules/orders/check-regions.function';
import { getDeliveryAgent } from '#backend/modules/orders/get-delivery-agent.function';
import { subscribeWithCash } from '#backend/modules/subscriptions/pay-with-cash.function';
import { removeSubscription } from '#backend/modules/subscriptions/remove-subscription.function';
import { saveResaleData } from '#backend/modules/orders/save-resale-data.function';
import { getOrderPaymentDetails } from '#backend/modules/orders/get-order-payment-details.function';
import { manageInventory } from '#backend/modules/orders/manage-inventory.function';
import { changeStatus } from '#backend/modules/orders/status/change-status.function';
import {
  assignDeliveryAgent,
  saveUnavailableProducts,
  setPaymentMode,
} from '#backend/modules/orders/status/edit-order.function';
import { recordManualRefund } from '#backend/modules/orders/status/record-refund.function';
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
  reviewManualPayment,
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
import { canEarnReferralReward } from '#backend/modules/referral/can-earn-reward.function';
import { generateReferralLinkForSingleUser } from '#backend/modules/users/generate-referral-link-for-single-user.function';
import { setVendorStatus } from '#backend/modules/vendors/set-vendor-status.function';
import { addMoneyToSingleUserWallet, chargeUser } from '#backend/modules/wallet/adjust-wallet.function';
import { getConnectedServices } from '#backend/modules/settings/connected-services.function';

/** The functions that clients can call. The compiler demands an entry for each of `ServerFunctions`. */
export const callables: Readonly<Record<keyof ServerFunctions, Callable>> = {
  'appointments-bookAppointment': bookAppointment,
  'appointments-findFullTimes': findFullTimes,
  'cart-getUpdatedCartProducts': getUpdatedCartProducts,
  'chat-markOrderMessagesRead': markOrderMessagesRead,
  'chat-setPresence': setChatPresence,
  'contact-sendRequest': sendContactRequest,
  'delivery-rejectOrder': rejectDelivery,
  'delivery-startDelivery': startDelivery,
  'location-getAddressFromLatLng': getAddressFromLatLng,
  'location-getDirections': getDirections,
  'location-getLatLng': getLatLng,
  'location-getLatLngFromAddress': getLatLngFromAddress,
  'location-getPlacePosition': getPlacePosition,
  'location-getVendorDistances': getVendorDistances,
  'location-suggestPlaces': suggestPlaces,
  'orders-assignDeliveryAgent': assignDeliveryAgent,
  'orders-changeStatus': changeStatus,
  'orders-findProductsNotInRegion': checkRegions,
  'orders-generateInvoiceByAdmin': generateInvoiceByAdmin,
  'orders-getDeliveryAgent': getDeliveryAgent,
  'orders-getNearestStoreRegion': getNearestStoreRegion,
  'orders-getOrderPaymentDetails': getOrderPaymentDetails,
  'orders-manageInventory': manageInventory,
  'orders-recordManualRefund': recordManualRefund,
  'orders-returnOrderByAdmin': returnOrderByAdmin,
  'orders-saveResaleData': saveResaleData,
  'orders-saveUnavailableProducts': saveUnavailableProducts,
  'orders-setPaymentMode': setPaymentMode,
  'orders-verifyCouponCode': verifyCouponCode,
  'payments-ac_paymentWithCash': ac_paymentWithCash,
  'payments-ac_saveOrderPaymentDetails': ac_saveOrderPaymentDetails,
  'payments-completeManualPayment': completeManualPayment,
  'payments-completePaymentWithWallet': completePaymentWithWallet,
  'payments-createOrderCashfree': createOrderCashfree,
  'payments-getCheckSumApi': getCheckSumApi,
  'payments-getOfferedGateways': getOfferedGateways,
  'payments-getOrderDetailsCashfree': getOrderDetailsCashfree,
  'payments-paymentWithCash': paymentWithCash,
  'payments-payWithStripe': payWithStripe,
  'payments-reviewManualPayment': reviewManualPayment,
  'payments-saveOrderPaymentDetails': saveOrderPaymentDetails,
  'payments-sendPaymentRequest': sendPaymentRequest,
  'payments-startPayment': startPayment,
  'payments-updatePaymentComplete': updatePaymentComplete,
  'payments-updateUserWalletAmount': updateUserWalletAmount,
  'pickDrop-createOrder': createPickDropOrder,
  'pickDrop-getPickDropCost': getPickDropCost,
  'products-acceptPriceRequest': acceptPriceRequest,
  'products-makeCopies': makeCopies,
  'products-sendPriceRequest': sendPriceRequest,
  'push-getSandboxToken': getSandboxToken,
  'ratings-checkProductBought': checkProductBought,
  'ratings-submitOrderRating': submitOrderRating,
  'ratings-submitRating': submitRating,
  'referral-canEarnReward': canEarnReferralReward,
  'search-findProducts': findProducts,
  'settings-getConnectedServices': getConnectedServices,
  'subscriptions-payWithCash': subscribeWithCash,
  'subscriptions-remove': removeSubscription,
  'users-cancelOrder': cancelOrderCopy,
  'users-checkUserExistenceByPhone': checkUserExistenceByPhone,
  'users-completeOrder': completeOrderCopy,
  'users-deleteProductFromChatAndOrders': deleteProductFromOrderCopy,
  'users-generateReferralLinkForSingleUser': generateReferralLinkForSingleUser,
  'users-getUserOrders': getUserOrders,
  'vendors-setVendorStatus': setVendorStatus,
  'wallet-addMoneyToSingleUserWallet': addMoneyToSingleUserWallet,
  'wallet-addMoneyToWalletByUser': addMoneyToWalletByUser,
  'wallet-chargeUser': chargeUser,
  'wallet-orderPaymentWithWallet': orderPaymentWithWallet,
};

/** Checks the caller's access and runs the named function. Throws an ApiError if it is unknown or not allowed. */
export async function callFunction(name: string, argument: unknown, context: CallContext): Promise<unknown> {
  if (!Object.hasOwn(callables, name)) throw new ApiError('not-found', `Unknown function: ${name}`);
  const callable = callables[name as keyof ServerFunctions];
  const { caller } = context;
  if (!callable.allow(caller))
    throw new ApiError(caller.uid ? 'denied' : 'signed-out', `Not allowed to call ${name}`);
  return callable.run(argument, context);
}
