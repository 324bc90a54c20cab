import { defaultUserName } from '../user/user.ts';
import type { PhoneVerification } from '../user/verified-phone.ts';
import type { ChatSide } from './chat-message.ts';

/** A user's single chat with the shop, chats/{uid}. The backend creates it together with the user. */
export interface ChatThread extends PhoneVerification {
  /** The server copies the name and the number from the user record, for the chat list. */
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

/** The thread fields that hold whether a side has the chat open and how many messages it has not read. */
export const readerFields = {
  user: { active: 'userActive', unread: 'unreadAdminMsgs' },
  admin: { active: 'adminActive', unread: 'unreadMsgs' },
} as const satisfies Record<ChatSide, Record<string, keyof ChatThread>>;

/** The conversation that a client has on screen. */
export interface ChatPresence {
  /** The user who owns the thread. */
  userId: string;
  side: ChatSide;
}

/** How often a client repeats its presence. The server drops a presence that missed two renewals. */
export const PRESENCE_RENEWAL_MS = 60_000;

/** The name to show for a thread: the phone number if the user has not given a name, and signs in with it. */
export const displayName = ({ name, userPhoneNo, isPhoneVerified }: ThreadOwner): string =>
  (name === defaultUserName && isPhoneVerified && userPhoneNo) || name;

type ThreadOwner = Pick<ChatThread, 'name' | 'userPhoneNo' | 'isPhoneVerified'>;

/** Whether the value has the form of a user id, so that it is safe in a document path. */
export const isThreadId = (value: string) => /^[\w-]{1,128}$/.test(value);
