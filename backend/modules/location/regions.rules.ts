import { ApiError } from '#domain/cloud/api-error';
import { MAX_PINCODE_LENGTH } from '#domain/delivery/typed-pincode';
import { MAX_REGION_PINCODES, type Region } from '#domain/region/region';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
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

const validateSave = async (caller: Caller, change: Created<Region> | Updated<Region>, tx: Transaction) => {
  preserveOtherFields(change, editableFields);
  if (!isAdmin(caller) || !changesAreValid(change, editableFields)) return false;
  await checkName(change, tx);
  return true;
};

/** Customers and staff could not tell two regions with the same name apart. Earlier ones may keep theirs. */
async function checkName(
  { before, after, ids }: Created<Region> | Updated<Region>,
  tx: Transaction,
): Promise<void> {
  if (before?.name === after.name) return;
  const toPlain = (name: string) => name.trim().toLowerCase();
  const regions = await tx.list('features/multiRegion/regions');
  if (regions.some(({ id, name }) => id !== ids[0] && toPlain(name) === toPlain(after.name)))
    throw new ApiError('conflict', 'There is already a region with this name');
}

function keepFormerNames({ before, after }: Updated<Region>): void {
  const names = new Set([...(before.formerNames ?? []), before.name]);
  names.delete(after.name);
  if (names.size) after.formerNames = [...names].slice(-MAX_FORMER_NAMES);
}

/** features/multiRegion/regions/{id} */
export const regionsRules = {
  view: publicView,
  create: validateSave,
  update: async (caller, change, tx) => {
    if (!(await validateSave(caller, change, tx))) return false;
    keepFormerNames(change);
    return true;
  },
  delete: isAdmin,
} satisfies Rules<Region>;
