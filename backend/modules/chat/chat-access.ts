import type { ChatSide } from '#domain/chat/chat-message';
import { chatPermissions } from '#domain/user/manager-permissions';
import { hasPermission, isSignedIn, type Caller } from '#backend/engine/access/caller';

export const canAnswerChats = (caller: Caller) => hasPermission(caller, ...chatPermissions);

/** Whether the caller can read and write in this user's thread as the given side. */
export const canChatAs = (caller: Caller, side: ChatSide, owner: string | undefined): boolean =>
  side === 'user' ? isSignedIn(caller) && caller.uid === owner : side === 'admin' && canAnswerChats(caller);

export const canBroadcast = (caller: Caller) => hasPermission(caller, 'admin-home');
