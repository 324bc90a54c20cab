import { hasPermission } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { isRichText } from '#backend/engine/access/validators';

type Policies = Record<'terms' | 'privacy' | 'cancel' | 'refund' | 'shipping', string>;

/** settings/policies */
export const policiesRules = {
  view: publicView,
  ...settingsWriteRules<Policies>(
    caller => hasPermission(caller, 'admin-terms-settings'),
    { terms: isRichText, privacy: isRichText },
    ['cancel', 'refund', 'shipping'],
  ),
} satisfies Rules<Policies>;
