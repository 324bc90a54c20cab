import type { MembershipTerms } from '../cart/cart-item.ts';
import type { Address } from './address.ts';
import type { Role } from './role.ts';

export const signInModes = ['otp', 'facebook', 'google', 'apple'] as const;
export type SignInMode = (typeof signInModes)[number];

/** A person's record, users/{uid}. Fields marked "backend" are written by nobody else. */
export interface User {
  name: string;
  lowercaseName: string;
  email: string;
  /** With the country code in front. Typed, not proven, after a social sign-in. */
  phoneNo: string;
  createdAt: Date;
  /** Lists of people are ordered by it: a record without it is not listed. */
  lastAccessAt: Date;
  /** False while blocked. */
  active: boolean;
  /** The profile picture: an address or the path of the app's own picture. */
  dP: string;
  role: Role;
  subRole?: 'retailer' | 'notRetailer' | 'reseller';
  vacations: { active: boolean; start: Date | null; end: Date | null };
  paymentInfo: null;
  defaultAddress: Address | null;
  readTerms: boolean;
  loginMode: SignInMode;
  /** A record without it counts as not created yet. */
  setFromUI: boolean;
  /** Backend. */
  wallet: { balance: number; cashback: number; lastTransactions: Record<string, unknown> };
  referrer?: { userId: string };
  /** Backend. */
  referralLink?: string;
  birthday?: string;
  customerGstNo?: string;
  customInput?: string;
  deviceTokens?: string[];
  defaultDeliveryAgentId?: string;
  latitude?: number;
  longitude?: number;
  showPrices?: boolean;
  /** Backend. */
  accessByAdmin?: boolean;
  /** Backend. */
  membership?: { isMember: boolean; planConfig: MembershipTerms & { validTill?: string } };
}

/** The name of somebody who has not given one yet. */
export const defaultUserName = 'user';

/** The picture of somebody who has not chosen one. */
export const defaultPicture = 'assets/img/user-pic.gif';
