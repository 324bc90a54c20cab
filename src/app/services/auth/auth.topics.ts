import type { Role } from '#domain/user/role';
import type { SignInMode } from '#domain/user/user';

/** Phone numbers are one text: the country code and the digits. */
export interface AuthTopics {
  'auth:checkUserStatus': [phoneNo: string];
  'auth:phoneAlreadyInUse': [mode: SignInMode | undefined];
  'auth:newUser': [];

  'auth:login': [phoneNo: string];
  'auth:gotVerificationId': [];
  'auth:blockUserForTooManyOTP': [];
  'auth:sendotp': [code: string];
  'auth:incorrectOTP': [message: string];
  /**
   * Any other end of a sign-in: a number that could not be looked up, a code that could not be sent, a provider that
   * was closed or refused, a record that could not be read. The person reads the message and may try again.
   */
  'auth:signInFailed': [message: string];

  'auth:fbLogin': [phoneNo: string];
  'auth:googleLogin': [phoneNo: string];
  'auth:appleLogin': [phoneNo: string];

  'auth:logout': [];
  /** The person has signed out and everything of theirs is gone from the phone. */
  'auth:logoutSuccess': [];
  /**
   * Nobody is signed in any more, whether the person or the shop ended it. Whoever holds something of the person's,
   * a live list above all, lets go of it at once.
   */
  'auth:signedOut': [];
  /** At every sign-in and at every start; a person without a record is a shopper. */
  'auth:roleOnAuthState': [role: Role];
}
