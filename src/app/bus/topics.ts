import type { AuthTopics } from '../services/auth/auth.topics.ts';
import type { ChatTopics } from '../services/chat/chat.topics.ts';

/** Every topic of the app; each service keeps its own list. */
export interface Topics extends AuthTopics, ChatTopics {}
