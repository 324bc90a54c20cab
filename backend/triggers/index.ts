import type { Trigger } from './trigger.ts';

/** Everything that follows a write, in this order. */
export const triggers: readonly Trigger[] = [];
