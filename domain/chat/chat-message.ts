interface Message {
  /** "user" is the customer who owns the chat; "admin" is any staff member. */
  author: 'user' | 'admin';
  createdAt: Date;
  isRead: boolean;
  /** False only while the client shows the message optimistically. */
  published: boolean;
}

/** A text message, chats/{uid}/messages/{id}. */
export interface TextMessage extends Message {
  type: 'txt';
  message: string;
}

/** A text message with buttons that link to pages of the app. */
export interface LinkMessage extends Message {
  type: 'link';
  message: string;
  btns: readonly { task: 'productView'; txt: string }[];
  productId: string;
}

/** A chat message that reports an order update. */
export interface OrderStatusMessage extends Message {
  type: 'order';
  /** The order's new status, or the name of another order event. */
  status: string;
  orderId: number;
}
