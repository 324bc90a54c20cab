import type { BackendContext } from '#backend/context';
import type { ShopJobs } from '#backend/jobs';
import { notifyBackInStock } from '#backend/modules/catalog/back-in-stock.triggers';
import { renameProductFilter } from '#backend/modules/catalog/filter-name.triggers';
import { deliverBroadcast } from '#backend/modules/chat/broadcast.triggers';
import { expireChatPresence } from '#backend/modules/chat/presence';
import { pushToUsers } from '#backend/modules/chat/push-to-users.job';
import { requestReview } from '#backend/modules/chat/review-request.triggers';
import { generateOrderDocument } from '#backend/modules/invoices/generate-document.job';
import { endMembership } from '#backend/modules/membership/end-membership.job';
import { assignReopenedDay } from '#backend/modules/delivery/default-agent.triggers';
import { assignWaitingJobs, releaseDeliveries } from '#backend/modules/delivery/release-deliveries.triggers';
import { eraseUser } from '#backend/modules/users/erase-user.job';
import type { Job } from '#backend/engine/store/job';
import { deleteExpiredQuotes } from '#backend/modules/orders/checkout/quotes';
import { expirePayment } from '#backend/modules/orders/expire-payment.job';
import { completeOrder } from '#backend/modules/orders/status/complete-order.triggers';
import { checkPayment } from '#backend/modules/payments/attempts/check-payment.job';
import { refundPayment } from '#backend/modules/payments/attempts/refund-payment.job';
import { replaceStartLanguage } from '#backend/modules/settings/environment.triggers';
import { deleteUnsentRequest } from '#backend/modules/service-requests/delete-unsent-request.job';
import { createDeliveryOrder } from '#backend/modules/subscriptions/create-delivery-order.job';
import { syncVendorProducts } from '#backend/modules/vendors/vendors.triggers';

const handlers: { readonly [Name in keyof ShopJobs]: Job<BackendContext, Name> } = {
  assignReopenedDay,
  assignWaitingPickDropJobs: assignWaitingJobs,
  deliverBroadcast,
  expireChatPresence,
  pushToUsers,
  requestReview,
  endMembership,
  eraseUser,
  releaseDeliveries,
  syncVendorProducts,
  expirePayment,
  completeOrder,
  createDeliveryOrder,
  generateOrderDocument,
  checkPayment,
  refundPayment,
  notifyBackInStock,
  renameProductFilter,
  replaceStartLanguage,
  deleteExpiredQuotes,
  deleteUnsentRequest,
};

/** The background jobs that transactions can enqueue by name. */
export const jobs: readonly Job<BackendContext>[] = Object.values(handlers);
