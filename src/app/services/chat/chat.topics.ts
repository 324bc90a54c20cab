export interface ChatTopics {
  /** Follows the number of messages that the person has not read yet. */
  'chat:getUnreadMsgOfAdmin': [uid: string];
  /** Undefined as long as the person has no conversation with the shop. */
  'chat:publishUnreadMsgOfAdmin': [count: number | undefined];
  /** At every logout: what counted for the last person is gone. */
  makeUnreadAdminMsgsZero: [];
}
