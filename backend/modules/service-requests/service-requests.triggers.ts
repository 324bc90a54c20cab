import type { Service } from '#domain/service/service';
import type { ServiceRequest } from '#domain/service/service-request';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translate } from '#backend/services/translate';
import { sendShopMessage } from '../chat/send-shop-message.ts';

const notes = {
  Pending: { author: 'user', label: 'service_submit_request_msg' },
  Completed: { author: 'admin', label: 'service_complete_msg' },
} as const;

/** Posts one note to the customer's chat when a request is sent or completed, which also notifies the other side. */
export const announceServiceRequest = onWrite<ServiceRequest>(
  'serviceRequests/{id}',
  async ({ before, after, ids: [id] }, tx) => {
    if (!after || !Object.hasOwn(notes, after.status)) return;
    const isDue = after.status === 'Pending' ? await isSent(after, tx) : after.status !== before?.status;
    if (!isDue) return;
    const { author, label } = notes[after.status];
    const message = `${await translate('SERVICES_FEATURE_SERVICE', label, tx)} ${after.serviceName}`;
    await sendShopMessage(after.userId, { id: `${id}-${after.status}`, type: 'txt', author, message }, tx);
  },
);

/** Images are uploaded after the request is stored. One that needs an image is not sent until it has one. */
async function isSent({ serviceId, attachments }: ServiceRequest, tx: Transaction): Promise<boolean> {
  return !!attachments?.length || !(await tx.read<Service>(`services/${serviceId}`))?.imageMandatory;
}
