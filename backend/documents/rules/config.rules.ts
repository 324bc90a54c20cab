import { isAdmin } from '../caller.ts';
import { saves } from './fields.ts';
import type { Rules } from './rules.ts';

type PaymentNumber = Partial<Record<'paytmNo' | 'phonepeNo' | 'upiId', string>>;

/** config/{name}: where money would go, so that only an administrator names it. */
export const configRules = saves<PaymentNumber>(isAdmin, [
  'paytmNo',
  'phonepeNo',
  'upiId',
]) satisfies Rules<PaymentNumber>;
