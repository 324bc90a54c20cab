import type { StorePolicies } from '#domain/settings/shop-documents';
import { hasPermission } from '#backend/engine/access/caller';
import { preserved, settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { isRichText } from '#backend/engine/access/validators';

/** settings/policies */
export const policiesRules = {
  view: publicView,
  ...settingsWriteRules<StorePolicies>(caller => hasPermission(caller, 'admin-terms-settings'), {
    terms: isRichText,
    privacy: isRichText,
    cancel: preserved(isRichText),
    refund: preserved(isRichText),
    shipping: preserved(isRichText),
  }),
} satisfies Rules<StorePolicies>;
