import { invitesReview } from '#domain/order/review';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { sendShopMessage } from './send-shop-message.ts';

/** Runs as a job, so that the request follows the delivery note. Daily subscription deliveries do not ask. */
export const scheduleReviewRequest = onWrite(
  'orders/{id}',
  async ({ before, after: order, ids: [id] }, tx) => {
    const wasDelivered = before && order && !invitesReview(before) && invitesReview(order);
    if (wasDelivered && order.orderType !== 'subscription') await tx.enqueue('requestReview', id);
  },
);

/** Asks the customer to rate a delivered order, once. */
export const requestReview = defineJob('requestReview', async orderDocId => async tx => {
  const order = await tx.read(`orders/${orderDocId}`);
  if (!order?.orderId || !invitesReview(order)) return;
  await sendShopMessage(
    order.userId,
    {
      id: `review-${orderDocId}`,
      type: 'link',
      message: await translateFor(order.userId, 'USER_ORDER_DETAILS', 'write_review_btn', tx),
      btns: [
        { task: 'orderReview', txt: await translateFor(order.userId, 'RATE_ORDER', 'header_text', tx) },
        { task: 'orderView', txt: await translateFor(order.userId, 'CHAT_BOT', 'view_order', tx) },
      ],
      orderDocId,
      orderId: order.orderId,
    },
    tx,
  );
});
