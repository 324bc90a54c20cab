import type { Address } from '#domain/user/address';

/** Required fields in validation order, each with the label of its error message. */
const requiredFields = [
  ['name', 'please_enter_name'],
  ['address', 'please_enter_address'],
  ['city', 'please_enter_city'],
  ['state', 'please_enter_state'],
  ['pincode', 'please_enter_pincode'],
  ['phoneNo', 'please_enter_phoneno'],
] as const;

export function findMissingField(
  address: Partial<Address>,
  { hasStates, needsPincode }: { hasStates: boolean; needsPincode: boolean },
) {
  const optional = [...(hasStates ? [] : ['state']), ...(needsPincode ? [] : ['pincode'])];
  const missing = requiredFields.find(([field]) => !address[field] && !optional.includes(field));
  return missing && { field: missing[0], label: missing[1] };
}
