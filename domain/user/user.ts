import type { Membership } from '../membership/membership.ts';
import type { Address } from './address.ts';
import type { Role } from './role.ts';
import type { PhoneVerification } from './verified-phone.ts';

export const signInModes = ['otp', 'facebook', 'google', 'apple'] as const;
export type SignInMode = (typeof signInModes)[number];

/** users/{uid}. Only the server writes the fields marked "server-managed". */
export interface User extends PhoneVerification {
  name: string;
  lowercaseName: string;
  email: string;
  /** Includes the country code. After a sign-in with a code, the server stores the number that received it. */
  phoneNo: string;
  createdAt: Date;
  /** The sort key of user lists. A user without it is not listed. */
  lastAccessAt: Date;
  /** False while blocked. */
  active: boolean;
  /** The profile image: a URL, or the path of a bundled asset. */
  dP: string;
  role: Role;
  subRole?: 'retailer' | 'notRetailer' | 'reseller';
  vacations: { active: boolean; start: Date | null; end: Date | null };
  paymentInfo: null;
  defaultAddress: Address | null;
  readTerms: boolean;
  /** The code of the app's language at its last start. The server writes to the user in it. */
  language?: string;
  /** Server-managed. */
  loginMode: SignInMode;
  /** A record without this flag is treated as not created yet. */
  setFromUI: boolean;
  /** Server-managed. */
  wallet: { balance: number; cashback: number; lastTransactions: Record<string, unknown> };
  referrer?: { userId: string };
  /** Server-managed. */
  referralLink?: string;
  birthday?: string;
  customerGstNo?: string;
  customInput?: string;
  deviceTokens?: string[];
  defaultDeliveryAgentId?: string;
  showPrices?: boolean;
  /** Server-managed. */
  accessByAdmin?: boolean;
  /** Server-managed. */
  membership?: Membership;
}

/** The name of a user who has not entered one yet. */
export const defaultUserName = 'user';

/** The profile image of a user who has not chosen one. */
export const defaultProfileImage = 'assets/img/user-pic.gif';
