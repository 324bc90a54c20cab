import type { Address } from '#domain/user/address';
import { mayUse, type Caller } from '../caller.ts';
import type { Change } from '../change.ts';
import type { Rules } from './rules.ts';

const isOwner = ({ uid, role }: Caller, [owner]: readonly string[]) => uid === owner && role !== 'guest';

const write = (caller: Caller, { ids }: Change<Address>) => isOwner(caller, ids);

/** users/{uid}/addresses/{id}: the shop's people read them for orders and deliveries. */
export const addressesRules = {
  view: (caller, ids) =>
    isOwner(caller, ids) || mayUse(caller, 'admin-allusers') || mayUse(caller, 'admin-home') || undefined,
  create: write,
  update: write,
  delete: write,
} satisfies Rules<Address, true>;
