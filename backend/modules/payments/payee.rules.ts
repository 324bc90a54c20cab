import { isAdmin } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import { isText } from '#backend/engine/access/validators';

type PaymentNumber = Partial<Record<'paytmNo' | 'phonepeNo' | 'upiId', string>>;

/** config/{name}: the accounts that receive payments, so only an admin can set them. */
export const configRules = settingsWriteRules<PaymentNumber>(isAdmin, {
  paytmNo: isText,
  phonepeNo: isText,
  upiId: isText,
}) satisfies Rules<PaymentNumber>;
