/** One message of a conversation, chats/{uid}/messages/{id}: a typed text. */
export interface TextMessage {
  type: 'txt';
  /** The person whose conversation it is, or the shop. */
  author: 'user' | 'admin';
  message: string;
  createdAt: Date;
  isRead: boolean;
  /** False only while a phone shows it ahead of the backend. */
  published: boolean;
}

/** Tells in the conversation what has become of an order. */
export interface OrderNote {
  type: 'order';
  author: 'user' | 'admin';
  /** The order's new status, or another thing that happened to it. */
  status: string;
  orderId: number;
  createdAt: Date;
  isRead: boolean;
  published: boolean;
}
