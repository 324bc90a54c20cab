import { MAX_PINCODE_LENGTH } from '#domain/delivery/typed-pincode';
import type { Region } from '#domain/region/region';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, preserveOtherFields } from '#backend/engine/access/field-rules';
import { isBoolean, isFilledText, listOf, isDate, isNumber, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

const editableFields = {
  name: isText,
  active: isBoolean,
  pincodes: listOf(value => isNumber(value) || isFilledText(MAX_PINCODE_LENGTH)(value), 5000),
  createdAt: isDate,
};

const validateSave = (caller: Caller, change: Created<Region> | Updated<Region>) => {
  preserveOtherFields(change, editableFields);
  return isAdmin(caller) && changesAreValid(change, editableFields);
};

/** features/multiRegion/regions/{id} */
export const regionsRules = {
  view: publicView,
  create: validateSave,
  update: validateSave,
  delete: isAdmin,
} satisfies Rules<Region>;
