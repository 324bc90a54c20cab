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
