import type { ChatMessage, OrderNoteStatus } from '#domain/chat/chat-message';
import type { Transaction } from '#backend/engine/store/transaction';
import { translate } from '#backend/services/translate';

const IMAGE_SUMMARY = 'Uploaded an image, click here to see details.';

type Label = readonly [section: string, name: string];

const yourOrderIs = (status: string): readonly Label[] => [
  ['CHAT_SERVICE', 'your_order_is'],
  ['SHARED', status],
];

const orderNoteLabels: Readonly<Record<OrderNoteStatus, readonly Label[]>> = {
  Pending: [['ADMIN_CHAT', 'new_order_placed']],
  Confirmed: yourOrderIs('confirmed'),
  Rejected: yourOrderIs('rejected'),
  Cancelled: yourOrderIs('cancelled'),
  Dispatched: yourOrderIs('dispatched'),
  Delivered: yourOrderIs('delivered'),
  Returned: yourOrderIs('returned'),
  PaymentRequest: [['CHAT_SERVICE', 'please_do_the_payment_of_your_order']],
  PaymentMsg: [['CHAT_SERVICE', 'payment_is_successful']],
  PaymentProof: [['PAYMENT', 'proof_sent']],
  PaymentNotReceived: [['ORDER_DETAILS', 'payment_not_received']],
  newMessage: [['CHAT_BOT', 'new_messages']],
  deliveryStarted: [['CHAT_SERVICE', 'delivery_has_started_of_this_order']],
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
      const labels = orderNoteLabels[message.status];
      return (await Promise.all(labels.map(([section, name]) => translate(section, name)))).join('');
    }
    case 'broadcast':
      return undefined;
  }
}

/** Summarizes a message for staff, who read it in the inbox. */
export const summarizeForInbox = (message: ChatMessage, tx: Transaction): Promise<string | undefined> =>
  summarizeMessage(message, (section, name) => translate(section, name, tx));
