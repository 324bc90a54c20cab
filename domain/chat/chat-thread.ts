/** A user's single chat with the shop, chats/{uid}. The backend creates it together with the user. */
export interface ChatThread {
  /** Copied from the user record, for the chat list. */
  name: string;
  userPhoneNo: string;
  lastMessage: string;
  lastMessageAt: Date;
  totalMsgs: number;
  /** Messages from the user that staff have not read. */
  unreadMsgs: number;
  /** Messages from staff that the user has not read. */
  unreadAdminMsgs: number;
  /** Whether each side currently has the chat open. */
  adminActive: boolean;
  userActive: boolean;
}
