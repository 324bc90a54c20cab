import type { Role } from '#domain/user/role';
import type { SignInMode } from '#domain/user/user';

/** A phone number is one string: the country code followed by the digits. */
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
   * Any other sign-in failure: the number lookup or sending the code failed, the provider dialog was cancelled or
   * denied, or the user document could not be read. The message is shown and the user can retry.
   */
  'auth:signInFailed': [message: string];

  'auth:fbLogin': [phoneNo: string];
  'auth:googleLogin': [phoneNo: string];
  'auth:appleLogin': [phoneNo: string];

  'auth:logout': [];
  /** The user has signed out and their data has been cleared from the device. */
  'auth:logoutSuccess': [];
  /**
   * The session has ended, by sign-out or on the server. Subscribers must immediately discard the user's data and,
   * above all, stop their live queries.
   */
  'auth:signedOut': [];
  /** Published at every sign-in and app start. A user without a document has the role "user". */
  'auth:roleOnAuthState': [role: Role];
}
