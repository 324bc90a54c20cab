import type { ChatSide } from '#domain/chat/chat-message';
import { hasPermission, isSignedIn, type Caller } from '#backend/engine/access/caller';

/** The admin pages that open a customer's chat. */
const pagesWithChat = ['admin-home', 'admin-allusers', 'product-subscriptions'];

export const canAnswerChats = (caller: Caller) => pagesWithChat.some(page => hasPermission(caller, page));

/** Whether the caller can read and write in this user's thread as the given side. */
export const canChatAs = (caller: Caller, side: ChatSide, owner: string | undefined): boolean =>
  side === 'user' ? isSignedIn(caller) && caller.uid === owner : side === 'admin' && canAnswerChats(caller);

export const canBroadcast = (caller: Caller) => hasPermission(caller, 'admin-home');
