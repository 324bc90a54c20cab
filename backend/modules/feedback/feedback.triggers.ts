import { defaultUserName } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translate } from '#backend/services/translate';
import { filterReachable, findStaff } from '../chat/messages.triggers.ts';
import { enqueuePush } from '../chat/push-to-users.job.ts';

export const announceFeedback = onWrite('feedbacks/{id}', async ({ before, after }, tx) => {
  if (before) return;
  const subject = await translate('FEEDBACK_DETAILS', 'header_text', tx);
  const { userName, userPhone, isPhoneVerified } = after;
  const sender = userName || (isPhoneVerified ? userPhone : defaultUserName);
  await notifyStaff(`${subject}: ${sender}`, after.description, tx);
});

export const announceContactRequest = onWrite('contactUs/{id}', async ({ before, after }, tx) => {
  if (before) return;
  await notifyStaff(`${await translate('CONTACT', 'contact_us', tx)}: ${after.name}`, after.reason, tx);
});

async function notifyStaff(title: string, body: string, tx: Transaction): Promise<void> {
  const staff = await filterReachable(await findStaff('all-feedbacks', tx), tx);
  await enqueuePush(staff, { title, body, link: { type: 'feedbackMsg' } }, tx);
}
