import { isAdmin } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

type PaymentNumber = Partial<Record<'paytmNo' | 'phonepeNo' | 'upiId', string>>;

/** config/{name}: the accounts that receive payments, so only an admin can set them. */
export const configRules = settingsWriteRules<PaymentNumber>(isAdmin, [
  'paytmNo',
  'phonepeNo',
  'upiId',
]) satisfies Rules<PaymentNumber>;
