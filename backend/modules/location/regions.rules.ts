import { MAX_PINCODE_LENGTH } from '#domain/delivery/typed-pincode';
import { MAX_REGION_PINCODES, type Region } from '#domain/region/region';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, preserveOtherFields } from '#backend/engine/access/field-rules';
import { isBoolean, isFilledText, listOf, isDate, isNumber, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

const MAX_FORMER_NAMES = 20;

const editableFields = {
  name: isText,
  active: isBoolean,
  pincodes: listOf(value => isNumber(value) || isFilledText(MAX_PINCODE_LENGTH)(value), MAX_REGION_PINCODES),
  createdAt: isDate,
};

const validateSave = (caller: Caller, change: Created<Region> | Updated<Region>) => {
  preserveOtherFields(change, editableFields);
  return isAdmin(caller) && changesAreValid(change, editableFields);
};

function keepFormerNames({ before, after }: Updated<Region>): void {
  const names = new Set([...(before.formerNames ?? []), before.name]);
  names.delete(after.name);
  if (names.size) after.formerNames = [...names].slice(-MAX_FORMER_NAMES);
}

/** features/multiRegion/regions/{id} */
export const regionsRules = {
  view: publicView,
  create: validateSave,
  update: (caller, change) => {
    if (!validateSave(caller, change)) return false;
    keepFormerNames(change);
    return true;
  },
  delete: isAdmin,
} satisfies Rules<Region>;
