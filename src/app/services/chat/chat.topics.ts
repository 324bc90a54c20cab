import type { ChatMessage, ChatSide, TextMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import type { WithId } from '#domain/cloud/values';

export interface MessageEntry {
  id: string;
  msgData: ChatMessage;
}

/** The server adds the time and the read state. */
export type NewTextMessage = Pick<TextMessage, 'type' | 'author' | 'message'>;

export interface ChatTopics {
  /** Sends a text. Its progress and failure are reported by `PendingMessages`. */
  'chat:sendMsg': [message: NewTextMessage, uid: string];

  /** Subscribes to a user's conversation as one of its sides, in place of the previous subscription. */
  'chat:getMsgs': [uid: string, role: ChatSide];
  /** All messages loaded so far, oldest first, after every change. */
  'chat:publishMsgs': [messages: readonly MessageEntry[]];
  'chat:getMoreMsgs': [uid: string];
  /** All messages loaded so far, with the older page in front. */
  'chat:publishMoreMsgs': [messages: readonly MessageEntry[]];
  'chat:noMoreMsgs': [];
  'chat:removeGetMsgsSubscription': [];

  /** Subscribes to the first page of the staff inbox. */
  'chat:getLastMsgs': [];
  'chat:loadMoreMessagesForAdminHome': [];
  /** All threads loaded so far, the most recent first, after every change. */
  'chat:publishLastMsgs': [threads: readonly WithId<ChatThread>[]];
  'chat:msgsForAdminHomeLimitReached': [];
  'chat:removeLastMsgsSubscription': [];

  /** Subscribes to the user's unread message count. */
  'chat:getUnreadMsgOfAdmin': [uid: string];
  /** Undefined until the user has a chat with the shop. */
  'chat:publishUnreadMsgOfAdmin': [count: number | undefined];
  /** Published at every sign-out to reset the unread count. */
  makeUnreadAdminMsgsZero: [];
}
