import { isEmailAddress } from '../user/email-address.ts';
import { isPhoneNoComplete, type PhoneLength } from '../user/phone-number.ts';
import type { PhoneVerification } from '../user/verified-phone.ts';

/** contactUs/{id}: a message from the contact form. Guests can send one too, so it has no user id. */
export interface ContactRequest extends ContactForm, PhoneVerification {
  createdAt: Date;
}

export type ContactField = 'name' | 'phoneNo' | 'email' | 'reason';
export type ContactForm = Record<ContactField, string>;

export const MAX_CONTACT_CHARACTERS = { name: 200, phoneNo: 40, email: 254, reason: 5000 };

/**
 * Returns the first field, in the order of the form, that is too short or malformed. `phoneLength` is that of numbers
 * without their country code.
 */
export function findInvalidField(
  { name, phoneNo, email, reason }: ContactForm,
  phoneLength: PhoneLength = 10,
): ContactField | undefined {
  if (name.length < 4) return 'name';
  if (!isPhoneNoComplete(phoneNo, phoneLength)) return 'phoneNo';
  if (!isEmailAddress(email)) return 'email';
  return reason.length < 10 ? 'reason' : undefined;
}
