import type { HelpTopic } from '#domain/help/help-topic';
import { hasPermission } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** help/{id}: tutorials for staff. */
export const helpRules = {
  view: caller => hasPermission(caller, 'help') || undefined,
} satisfies Rules<HelpTopic>;
