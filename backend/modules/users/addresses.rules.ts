import type { Address } from '#domain/user/address';
import { customerDetailsPermissions } from '#domain/user/manager-permissions';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, type AllFieldValidators } from '#backend/engine/access/field-rules';
import { isBoolean, isDate, isNumber, nullable, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

const isOwner = ({ uid, role }: Caller, [owner]: readonly string[]) => uid === owner && role !== 'guest';

const addressValidators: AllFieldValidators<Address> = {
  name: isText,
  address: isText,
  city: isText,
  state: isText,
  stateCode: isText,
  pincode: isText,
  phoneNo: isText,
  createdAt: isDate,
  defaultAddress: isBoolean,
  lat: nullable(isNumber),
  lng: nullable(isNumber),
  id: isText,
};

const canSave = (caller: Caller, change: Created<Address> | Updated<Address>) =>
  isOwner(caller, change.ids) && changesAreValid(change, addressValidators);

/** users/{uid}/addresses/{id}: staff can read addresses, for orders and deliveries. */
export const addressesRules = {
  view: (caller, ids) =>
    isOwner(caller, ids) || hasPermission(caller, ...customerDetailsPermissions) || undefined,
  create: canSave,
  update: canSave,
  delete: (caller, { ids }) => isOwner(caller, ids),
} satisfies Rules<Address>;
