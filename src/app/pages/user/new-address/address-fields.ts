import type { Address } from '#domain/user/address';

/** What the editor needs, in the order in which it asks for it, and the label that asks. */
const needed = [
  ['name', 'please_enter_name'],
  ['address', 'please_enter_address'],
  ['city', 'please_enter_city'],
  ['state', 'please_enter_state'],
  ['pincode', 'please_enter_pincode'],
  ['phoneNo', 'please_enter_phoneno'],
] as const;

export const firstMissing = (address: Partial<Address>) => needed.find(([field]) => !address[field])?.[1];

/** Indian pincodes have six digits. It is a warning only: the shop may know the place all the same. */
export const isPincodeTooShort = (pincode: string, currencyCode: string) =>
  currencyCode === 'INR' && pincode !== '' && pincode.length < 6;
