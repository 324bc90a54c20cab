import type { OrderStatus } from '../order/order-status.ts';
import type { StoredImage } from '../product/image.ts';

export const MAX_MESSAGE_LENGTH = 4000;
export const MAX_IMAGES_PER_MESSAGE = 20;

/** Messages are loaded in pages of this size. */
export const MESSAGE_PAGE_SIZE = 30;

/** "user" is the customer who owns the chat; "admin" is the shop, whichever staff member writes. */
export type ChatSide = 'user' | 'admin';

interface Message {
  author: ChatSide;
  /** The server's time, so that a wrong device clock cannot reorder the conversation. */
  createdAt: Date;
  isRead: boolean;
  /** False until the message is stored with all its images. */
  published: boolean;
}

export interface TextMessage extends Message {
  type: 'txt';
  message: string;
}

export interface ImageMessage extends Message {
  type: 'image';
  imageCount: number;
  /** Set when the last upload completes. */
  images?: readonly StoredImage[];
  /** The completed uploads by position, until the message is published. */
  uploads?: Readonly<Record<number, StoredImage>>;
}

/** A user's copy of a broadcast. It has the broadcast's id. */
export interface BroadcastMessage extends Message {
  type: 'broadcast';
  title: string;
  message: string | null;
  images: readonly StoredImage[];
}

export type LinkTask = 'orderReview' | 'orderView' | 'productView' | 'cartView' | 'wishlistView';

/** A text message with buttons that link to pages of the app. */
export interface LinkMessage extends Message {
  type: 'link';
  message: string;
  btns: readonly { task: LinkTask; txt: string }[];
  /** For "productView". */
  productId?: string;
  /** For "orderView": the order number. */
  orderId?: number;
  /** For "orderReview". */
  orderDocId?: string;
}

/**
 * "PaymentProof": the customer has sent a proof that staff still have to check. "PaymentNotReceived": staff have found that its
 * money has not arrived. "newMessage": the thread about the order has messages that the other side has not read.
 */
export type OrderNoteStatus =
  | OrderStatus
  | 'PaymentRequest'
  | 'PaymentMsg'
  | 'PaymentProof'
  | 'PaymentNotReceived'
  | 'deliveryStarted'
  | 'newMessage';

/** A chat message that reports an order update. Only the server writes these. */
export interface OrderStatusMessage extends Message {
  type: 'order';
  status: OrderNoteStatus;
  /** The order number, not the document id. */
  orderId: number;
  /** For "PaymentMsg". */
  paymentMode?: string;
  /** For "deliveryStarted". */
  agentId?: string;
  deliveryLatLng?: { lat: number; lng: number };
}

/** chats/{uid}/messages/{id} */
export type ChatMessage = TextMessage | ImageMessage | BroadcastMessage | LinkMessage | OrderStatusMessage;

/** The id of an image's record in media/images/chats, which is also its file name. */
export const chatImageId = (messageId: string, position: number) => `${messageId}-${position}`;

export const messagesPath = (uid: string) => `chats/${uid}/messages` as const;
