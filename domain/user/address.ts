/** An entry in a user's address book, users/{uid}/addresses. */
export interface Address {
  name: string;
  address: string;
  city: string;
  state: string;
  /** Empty until a state is chosen; delivery options limited to states match on it. */
  stateCode: string;
  pincode: string;
  phoneNo: string;
  /** Updated on every save. When the default address is deleted, the newest one replaces it. */
  createdAt: Date;
  defaultAddress: boolean;
  /** The geocoded position. Null unless it was looked up for the current address text. */
  lat: number | null;
  lng: number | null;
  /** Stored in the document from its first edit on. */
  id?: string;
}
