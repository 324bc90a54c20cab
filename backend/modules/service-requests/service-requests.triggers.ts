import type { ServiceRequest } from '#domain/service/service-request';
import { onWrite } from '#backend/engine/store/trigger';
import { translate } from '#backend/services/translate';
import { sendShopMessage } from '../chat/send-shop-message.ts';

const notes = {
  Pending: { author: 'user', label: 'service_submit_request_msg' },
  Completed: { author: 'admin', label: 'service_complete_msg' },
} as const;

/** Posts a note to the customer's chat when a request is sent or completed, which also notifies the other side. */
export const announceServiceRequest = onWrite<ServiceRequest>(
  'serviceRequests/{id}',
  async ({ before, after }, tx) => {
    if (!after || after.status === before?.status || !Object.hasOwn(notes, after.status)) return;
    const { author, label } = notes[after.status];
    const message = `${await translate('SERVICES_FEATURE_SERVICE', label, tx)} ${after.serviceName}`;
    await sendShopMessage(after.userId, { type: 'txt', author, message }, tx);
  },
);
