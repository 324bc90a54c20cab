import { readSettings } from '#domain/settings/read-settings';
import type { User } from '#domain/user/user';
import { isVerifiedNumber } from '#domain/user/verified-phone';
import type { Transaction } from '#backend/engine/store/transaction';

type Contact = Pick<User, 'name' | 'phoneNo'> & { isPhoneVerified: boolean };

/** Returns what staff may read about a user who writes to them, so that it is not taken from the client. */
export async function readContact(uid: string, tx: Transaction): Promise<Contact> {
  const { name = '', phoneNo = '', isPhoneVerified = false } = (await tx.read(`users/${uid}`)) ?? {};
  return { name, phoneNo, isPhoneVerified };
}

/** Whether a number that the user has entered, as for a delivery, is the one that they sign in with. */
export async function isOwnNumber(entered: string, user: User, tx: Transaction): Promise<boolean> {
  const { defaultCountryCode } = await readSettings(tx, 'settings/environment');
  return isVerifiedNumber(entered, user, defaultCountryCode);
}
