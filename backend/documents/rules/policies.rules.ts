import { mayUse } from '../caller.ts';
import { saves } from './fields.ts';
import { everybody, type Rules } from './rules.ts';

type Policies = Record<'terms' | 'privacy' | 'cancel' | 'refund' | 'shipping', string>;

/** settings/policies */
export const policiesRules = {
  view: everybody,
  ...saves<Policies>(
    caller => mayUse(caller, 'admin-terms-settings'),
    ['terms', 'privacy'],
    ['cancel', 'refund', 'shipping'],
  ),
} satisfies Rules<Policies>;
