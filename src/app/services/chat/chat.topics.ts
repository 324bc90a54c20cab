export interface ChatTopics {
  /** Subscribes to the user's unread message count. */
  'chat:getUnreadMsgOfAdmin': [uid: string];
  /** Undefined until the user has a chat with the shop. */
  'chat:publishUnreadMsgOfAdmin': [count: number | undefined];
  /** Published at every sign-out to reset the unread count. */
  makeUnreadAdminMsgsZero: [];
}
