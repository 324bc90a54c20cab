import type { AuthTopics } from '../services/auth/auth.topics.ts';

/** Every topic of the app; each service keeps its own list. */
export interface Topics extends AuthTopics {}
