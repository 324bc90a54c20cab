import type { ProductPath } from '#domain/cart/product-path';
import type { RenamedFilter } from './modules/catalog/filter-name.triggers.ts';
import type { BroadcastBatch } from './modules/chat/broadcast.triggers.ts';
import type { ViewerOpening } from './modules/chat/presence.ts';
import type { PushRequest } from './modules/chat/push-to-users.job.ts';
import type { DocumentRequest } from './modules/invoices/generate-document.job.ts';
import type { MembershipEnd } from './modules/membership/end-membership.job.ts';
import type { PaymentCheck } from './modules/payments/attempts/check-payment.job.ts';
import type { SubscriptionDelivery } from './modules/subscriptions/create-delivery-order.job.ts';

/** What each background job takes. The compiler checks the definitions, the list of handlers, and every `tx.enqueue`. */
export interface ShopJobs {
  /** The id of the day's slots document. */
  assignReopenedDay: string;
  assignWaitingPickDropJobs: null;
  checkPayment: PaymentCheck;
  /** The order's document id. */
  completeOrder: string;
  createDeliveryOrder: SubscriptionDelivery;
  deleteExpiredQuotes: null;
  /** The id of the service request. */
  deleteUnsentRequest: string;
  deliverBroadcast: BroadcastBatch;
  endMembership: MembershipEnd;
  /** The user's id. */
  eraseUser: string;
  expireChatPresence: ViewerOpening;
  /** The order's document id. */
  expirePayment: string;
  generateOrderDocument: DocumentRequest;
  notifyBackInStock: ProductPath;
  pushToUsers: PushRequest;
  refundPayment: { id: string; failures: number };
  /** The delivery agent's user id. */
  releaseDeliveries: string;
  renameProductFilter: RenamedFilter;
  replaceStartLanguage: null;
  /** The order's document id. */
  requestReview: string;
  /** The vendor's id. */
  syncVendorProducts: string;
}

declare module '#backend/engine/store/job' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface Jobs extends ShopJobs {}
}
