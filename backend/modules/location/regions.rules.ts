import { ApiError } from '#domain/cloud/api-error';
import { MAX_PINCODE_LENGTH } from '#domain/delivery/typed-pincode';
import { MAX_REGION_PINCODES, type Region } from '#domain/region/region';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, preserveOtherFields } from '#backend/engine/access/field-rules';
import { isBoolean, isFilledText, listOf, isDate, isNumber, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

const editableFields = {
  name: isText,
  active: isBoolean,
  pincodes: listOf(value => isNumber(value) || isFilledText(MAX_PINCODE_LENGTH)(value), MAX_REGION_PINCODES),
  createdAt: isDate,
};

const validateSave = async (caller: Caller, change: Created<Region> | Updated<Region>, tx: Transaction) => {
  preserveOtherFields(change, editableFields);
  if (!isAdmin(caller) || !changesAreValid(change, editableFields)) return false;
  await checkName(change, tx);
  return true;
};

/** Customers and staff could not tell two regions with the same name apart. */
async function checkName({ after, ids }: Created<Region> | Updated<Region>, tx: Transaction): Promise<void> {
  const toPlain = (name: string) => name.trim().toLowerCase();
  const regions = await tx.list('features/multiRegion/regions');
  if (regions.some(({ id, name }) => id !== ids[0] && toPlain(name) === toPlain(after.name)))
    throw new ApiError('conflict', 'There is already a region with this name');
}

/** features/multiRegion/regions/{id} */
export const regionsRules = {
  view: publicView,
  create: validateSave,
  update: validateSave,
  delete: isAdmin,
} satisfies Rules<Region>;
