interface Message {
  /** The person whose conversation it is, or the shop. */
  author: 'user' | 'admin';
  createdAt: Date;
  isRead: boolean;
  /** False only while a phone shows it ahead of the backend. */
  published: boolean;
}

/** One message of a conversation, chats/{uid}/messages/{id}: a typed text. */
export interface TextMessage extends Message {
  type: 'txt';
  message: string;
}

/** A text with buttons that lead to places in the shop. */
export interface LinkMessage extends Message {
  type: 'link';
  message: string;
  btns: readonly { task: 'productView'; txt: string }[];
  productId: string;
}

/** Tells in the conversation what has become of an order. */
export interface OrderStatusMessage extends Message {
  type: 'order';
  /** The order's new status, or another thing that happened to it. */
  status: string;
  orderId: number;
}
