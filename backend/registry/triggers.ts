import { announceRejectedBooking } from '#backend/modules/appointments/appointments.triggers';
import { auditTriggers } from '#backend/modules/audit/audit.triggers';
import { indexOption, indexProduct } from '#backend/services/search/indexer';
import { detectRestock } from '#backend/modules/catalog/back-in-stock.triggers';
import { detectFilterRename } from '#backend/modules/catalog/filter-name.triggers';
import { startBroadcast } from '#backend/modules/chat/broadcast.triggers';
import { onChatMessage, onOrderMessage } from '#backend/modules/chat/messages.triggers';
import { syncActiveFlags } from '#backend/modules/chat/presence';
import { scheduleReviewRequest } from '#backend/modules/chat/review-request.triggers';
import { syncMembership } from '#backend/modules/membership/membership.triggers';
import { signOutDeactivatedUser, applyBlock } from '#backend/modules/users/block.triggers';
import { countUsers, countProducts } from '#backend/modules/analytics/counters.triggers';
import { initCouponVisibility, syncCouponVisibility } from '#backend/modules/coupons/coupons.triggers';
import { syncPositionAccess } from '#backend/modules/delivery/agent-position.triggers';
import { assignDefaultAgent, detectReopenedTimes } from '#backend/modules/delivery/default-agent.triggers';
import { onAgentActivated, onAgentDeactivated } from '#backend/modules/delivery/release-deliveries.triggers';
import { scheduleOrderDocuments } from '#backend/modules/invoices/invoices.triggers';
import { announcePickDrop, refundCancelledPickDrop } from '#backend/modules/pick-drop/pick-drop.triggers';
import { updateRatingSummary } from '#backend/modules/ratings/ratings.triggers';
import { announceContactRequest, announceFeedback } from '#backend/modules/feedback/feedback.triggers';
import { announceServiceRequest } from '#backend/modules/service-requests/service-requests.triggers';
import { moveDeviceTokens } from '#backend/modules/users/device-tokens.triggers';
import {
  createChatThread,
  creditSignUpBonus,
  updateChatThread,
} from '#backend/modules/users/sign-up.triggers';
import { onOrderUpdated, onOrderCreated } from '#backend/modules/orders/orders.triggers';
import {
  detectCompletedOrder,
  detectLastDelivery,
} from '#backend/modules/orders/status/complete-order.triggers';
import { onOrderDelivered } from '#backend/modules/orders/status/delivered.triggers';
import {
  detectOfferedLanguages,
  followCountry,
  setFeatureFlags,
  validateCountry,
} from '#backend/modules/settings/environment.triggers';
import { reduceUnpaidPurchase } from '#backend/modules/subscriptions/reduce-purchase.triggers';
import { updateFirstDelivery } from '#backend/modules/subscriptions/first-delivery.triggers';
import { syncSubscriptions } from '#backend/modules/subscriptions/subscriptions.triggers';
import { syncAddedCopies, syncProductCopies } from '#backend/modules/catalog/product-copies.triggers';
import {
  deactivateOptions,
  setProductLink,
  summarizeOption,
  syncOptions,
} from '#backend/modules/catalog/products.triggers';
import { setVendorFields, onVendorChanged } from '#backend/modules/vendors/vendors.triggers';
import type { Trigger } from '#backend/engine/store/transaction';

/** The triggers that run after a write, in this order. */
export const triggers: readonly Trigger[] = [
  ...auditTriggers,
  countUsers,
  createChatThread,
  updateChatThread,
  creditSignUpBonus,
  moveDeviceTokens,
  onChatMessage,
  onOrderMessage,
  syncActiveFlags,
  startBroadcast,
  scheduleReviewRequest,
  announceFeedback,
  announceContactRequest,
  announceServiceRequest,
  announceRejectedBooking,
  validateCountry,
  followCountry,
  detectOfferedLanguages,
  ...setFeatureFlags,
  applyBlock,
  signOutDeactivatedUser,
  onAgentDeactivated,
  onAgentActivated,
  syncCouponVisibility,
  initCouponVisibility,
  onOrderCreated,
  reduceUnpaidPurchase,
  onOrderUpdated,
  onOrderDelivered,
  assignDefaultAgent,
  detectReopenedTimes,
  syncPositionAccess,
  syncMembership,
  scheduleOrderDocuments,
  syncSubscriptions,
  updateFirstDelivery,
  detectCompletedOrder,
  detectLastDelivery,
  announcePickDrop,
  refundCancelledPickDrop,
  updateRatingSummary,
  indexProduct,
  indexOption,
  countProducts,
  onVendorChanged,
  summarizeOption,
  syncProductCopies,
  ...syncAddedCopies,
  ...detectRestock,
  detectFilterRename,
  deactivateOptions,
  syncOptions,
  // These update the product again, so they must follow the other product triggers.
  setProductLink,
  setVendorFields,
];
