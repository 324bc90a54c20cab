import { isAdmin } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

type PaymentNumber = Partial<Record<'paytmNo' | 'phonepeNo' | 'upiId', string>>;

/** config/{name}: where money would go, so that only an administrator names it. */
export const configRules = settingsWriteRules<PaymentNumber>(isAdmin, [
  'paytmNo',
  'phonepeNo',
  'upiId',
]) satisfies Rules<PaymentNumber>;
