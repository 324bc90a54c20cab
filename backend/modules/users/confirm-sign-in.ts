import { defaultUserName, type User } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { findSignInMethod } from '#backend/services/auth/accounts';

/** Seven digits or more and no letters, in any notation. */
const PHONE_NUMBER = /^([^\p{L}\p{Nd}]*\p{Nd}){7}\P{L}*$/u;

/**
 * Replaces what an app says about its user by what the server knows, because staff take it for a fact: how they sign in, and
 * with which number.
 */
export async function confirmSignIn(uid: string, user: User, tx: Transaction): Promise<void> {
  const method = await findSignInMethod(uid, tx);
  Object.assign(user, method, { isPhoneVerified: method?.phoneNo !== undefined });
}

/** A number in place of a name would look like the verified number of a customer who has given no name. */
export function limitName(user: User): void {
  if (PHONE_NUMBER.test(user.name)) user.name = defaultUserName;
  // Staff find users by it.
  user.lowercaseName = user.name.toLowerCase();
}
