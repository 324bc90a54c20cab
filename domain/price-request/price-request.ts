import type { PhoneVerification } from '../user/verified-phone.ts';

/** A user's request to see prices in a shop that hides them, priceRequests/{uid}. */
export interface PriceRequest extends PhoneVerification {
  name: string;
  phoneNo: string;
  /** An image URL. */
  profilePic: string;
  /** The request is approved: the user can see prices. */
  active: boolean;
  createdOn: Date;
}
