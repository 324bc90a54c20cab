import { defaultPicture, type SignInMode, type User } from './user.ts';

export interface NewUser {
  name: string;
  email: string;
  phoneNo: string;
  loginMode: SignInMode;
  /** Whose link brought the person here; empty when nobody's did. */
  referrerId?: string;
}

/** The record that the app makes at somebody's first sign-in. The backend takes no other. */
export const newUser = ({ name, email, phoneNo, loginMode, referrerId }: NewUser, now: Date): User => ({
  name,
  lowercaseName: name.toLowerCase(),
  email,
  phoneNo,
  createdAt: now,
  lastAccessAt: now,
  active: true,
  dP: defaultPicture,
  role: 'user',
  vacations: { active: false, start: null, end: null },
  paymentInfo: null,
  defaultAddress: null,
  readTerms: false,
  loginMode,
  setFromUI: true,
  wallet: { balance: 0, cashback: 0, lastTransactions: {} },
  ...(referrerId && { referrer: { userId: referrerId } }),
});
