import type { ChatMessage, OrderNoteStatus } from '#domain/chat/chat-message';
import type { Transaction } from '#backend/engine/store/transaction';
import { fillLabel, translate } from '#backend/services/translate';

const IMAGE_SUMMARY = 'Uploaded an image, click here to see details.';

type Label = readonly [section: string, name: string];

/** The text of each order note, or the status that "Your order is …" names. */
const orderNoteLabels: Readonly<Record<OrderNoteStatus, Label | { status: string }>> = {
  Pending: ['ADMIN_CHAT', 'new_order_placed'],
  Confirmed: { status: 'confirmed' },
  Rejected: { status: 'rejected' },
  Cancelled: { status: 'cancelled' },
  Dispatched: { status: 'dispatched' },
  Delivered: { status: 'delivered' },
  Returned: { status: 'returned' },
  PaymentRequest: ['CHAT_SERVICE', 'please_do_the_payment_of_your_order'],
  PaymentMsg: ['CHAT_SERVICE', 'payment_is_successful'],
  PaymentProof: ['PAYMENT', 'proof_sent'],
  PaymentNotReceived: ['ORDER_DETAILS', 'payment_not_received'],
  newMessage: ['CHAT_BOT', 'new_messages'],
  deliveryStarted: ['CHAT_SERVICE', 'delivery_has_started_of_this_order'],
};

/**
 * Returns the line that stands for a message in the inbox and in its push notification, in the language of `translate`.
 * A broadcast has none: it would replace the summary of every thread and bury the conversations that wait for an answer.
 */
export async function summarizeMessage(
  message: ChatMessage,
  translate: (section: string, name: string) => Promise<string>,
): Promise<string | undefined> {
  switch (message.type) {
    case 'txt':
    case 'link':
      return message.message;
    case 'image':
      return IMAGE_SUMMARY;
    case 'order': {
      const label = orderNoteLabels[message.status];
      if (!('status' in label)) return translate(...label);
      const status = await translate('SHARED', label.status);
      return fillLabel(await translate('CHAT_SERVICE', 'your_order_is'), { status });
    }
    case 'broadcast':
      return undefined;
  }
}

/** Summarizes a message for staff, who read it in the inbox. */
export const summarizeForInbox = (message: ChatMessage, tx: Transaction): Promise<string | undefined> =>
  summarizeMessage(message, (section, name) => translate(section, name, tx));
