import { toIsoDate } from '#domain/appointment/bookable-days';
import { onWrite } from '#backend/engine/store/trigger';
import { fillLabel, translateFor } from '#backend/services/translate';
import { sendShopMessage } from '../chat/send-shop-message.ts';

/** Tells customers in their chat that staff have rejected their booking. */
export const announceRejectedBooking = onWrite(
  'appointments/{id}',
  async ({ before, after, ids: [id] }, tx) => {
    if (before?.status !== 'accepted' || after?.status !== 'rejected') return;
    const { user, item, schedule } = after;
    const label = await translateFor(user.id, 'APPOINTMENT_BOOKINGS', 'booking_rejected', tx);
    const message = fillLabel(label, {
      name: item.name,
      date: toIsoDate(schedule.date),
      time: schedule.slot.start,
    });
    await sendShopMessage(user.id, { id: `appointment-rejected-${id}`, type: 'txt', message }, tx);
  },
);
