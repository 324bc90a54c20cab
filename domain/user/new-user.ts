import { defaultProfileImage, type SignInMode, type User } from './user.ts';

interface NewUser {
  name: string;
  email: string;
  phoneNo: string;
  loginMode: SignInMode;
  /** The id of the referring user. Empty without a referral. */
  referrerId?: string;
  /** The code of the language that the app is in. */
  language?: string;
}

/** Builds the user record created at first sign-in. The server accepts only this shape. */
export const newUser = (
  { name, email, phoneNo, loginMode, referrerId, language }: NewUser,
  now: Date,
): User => ({
  name,
  lowercaseName: name.toLowerCase(),
  email,
  phoneNo,
  createdAt: now,
  lastAccessAt: now,
  active: true,
  dP: defaultProfileImage,
  role: 'user',
  vacations: { active: false, start: null, end: null },
  paymentInfo: null,
  defaultAddress: null,
  readTerms: false,
  loginMode,
  setFromUI: true,
  wallet: { balance: 0, cashback: 0, lastTransactions: {} },
  ...(referrerId && { referrer: { userId: referrerId } }),
  ...(language && { language }),
});
