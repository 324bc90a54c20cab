/*
 * Decides about addresses by the first id of the path, which has to be the caller's own uid.
 * Owners who are not guests may read, write and delete; holders of either admin page may only
 * read. Writes must also fit the forms.
 */
import type { Address } from '#domain/user/address';
import { mayUse, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, type Forms } from './fields.ts';
import { flag, moment, number, orNothing, text } from './forms.ts';
import type { Rules } from './rules.ts';

const isOwner = ({ uid, role }: Caller, [owner]: readonly string[]) => uid === owner && role !== 'guest';

const forms: Forms<Address> = {
  name: text,
  address: text,
  city: text,
  state: text,
  stateCode: text,
  pincode: text,
  phoneNo: text,
  createdAt: moment,
  defaultAddress: flag,
  lat: orNothing(number),
  lng: orNothing(number),
  id: text,
};

const save = (caller: Caller, change: Created<Address> | Updated<Address>) =>
  isOwner(caller, change.ids) && changesFit(change, forms);

/** users/{uid}/addresses/{id}: the shop's people read them for orders and deliveries. */
export const addressesRules = {
  // Whoever is none of the three gets undefined in place of false, as the value for no view.
  view: (caller, ids) =>
    isOwner(caller, ids) || mayUse(caller, 'admin-allusers') || mayUse(caller, 'admin-home') || undefined,
  create: save,
  update: save,
  delete: (caller, { ids }) => isOwner(caller, ids),
} satisfies Rules<Address, true>;
