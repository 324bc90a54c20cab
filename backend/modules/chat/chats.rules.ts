import type { ChatThread } from '#domain/chat/chat-thread';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** chats/{uid}: the server creates a thread for every user at sign-up, whatever their role. */
export const chatsRules = {
  view: ({ uid }, [owner]) => uid === owner || undefined,
  update: ({ uid }, change) =>
    uid === change.ids[0] && changesAreValid(change, { name: isText, userPhoneNo: isText }),
} satisfies Rules<ChatThread, true>;
