import type { ChatThread } from '#domain/chat/chat-thread';
import { changesFit } from './fields.ts';
import { text } from './forms.ts';
import type { Rules } from './rules.ts';

/** chats/{uid}: everybody has one from the beginning, whatever the role. */
export const chatsRules = {
  view: ({ uid }, [owner]) => uid === owner || undefined,
  update: ({ uid }, change) => uid === change.ids[0] && changesFit(change, { name: text, userPhoneNo: text }),
} satisfies Rules<ChatThread, true>;
