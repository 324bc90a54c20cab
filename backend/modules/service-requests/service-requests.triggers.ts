import { onWrite } from '#backend/engine/store/trigger';
import { fillLabel, translateFor } from '#backend/services/translate';
import { sendShopMessage } from '../chat/send-shop-message.ts';

const UPLOAD_TIMEOUT_MS = 24 * 60 * 60_000;

const notes = {
  Uploading: undefined,
  Pending: { author: 'user', label: 'service_submit_request_msg' },
  Completed: { author: 'admin', label: 'service_complete_msg' },
} as const;

/** Posts one note to the customer's chat when a request is sent or completed, which also notifies the other side. */
export const announceServiceRequest = onWrite(
  'serviceRequests/{id}',
  async ({ before, after, ids: [id] }, tx) => {
    if (!before && after?.status === 'Uploading')
      await tx.enqueue('deleteUnsentRequest', id, new Date(tx.now.getTime() + UPLOAD_TIMEOUT_MS));
    const note = after && notes[after.status];
    if (!note || after.status === before?.status) return;
    const { author, label } = note;
    const template = await translateFor(after.userId, 'SERVICES_FEATURE_SERVICE', label, tx);
    const message = fillLabel(template, { service: after.serviceName });
    await sendShopMessage(after.userId, { id: `${id}-${after.status}`, type: 'txt', author, message }, tx);
  },
);
