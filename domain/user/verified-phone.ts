import { extractDigits } from '../text/digits.ts';
import { internationalNumber } from './phone-number.ts';

/**
 * What is known about the phone number in a record. Staff look customers up by their number, so a number that anybody could
 * have entered must not look like one that its owner signs in with.
 */
export interface PhoneVerification {
  /** Server-managed: whether the user signs in with codes that this number receives. Missing if that is unknown. */
  isPhoneVerified?: boolean;
}

/** Whether a number that the user has entered, in any notation, is the one that they sign in with. */
export const isVerifiedNumber = (
  entered: string,
  { phoneNo, isPhoneVerified }: PhoneVerification & { phoneNo: string },
  countryCode: string,
): boolean =>
  isPhoneVerified === true &&
  extractDigits(internationalNumber(entered, countryCode)) === extractDigits(phoneNo);
