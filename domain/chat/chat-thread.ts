/** The one conversation that a person has with the shop, chats/{uid}. Made by the backend together with the person. */
export interface ChatThread {
  /** Copies from the person's record, for the list of conversations. */
  name: string;
  userPhoneNo: string;
  lastMessage: string;
  lastMessageAt: Date;
  totalMsgs: number;
  /** From the person, while nobody of the shop was looking. */
  unreadMsgs: number;
  /** From the shop, while the person was not looking. */
  unreadAdminMsgs: number;
  /** Who has the conversation open just now. */
  adminActive: boolean;
  userActive: boolean;
}
