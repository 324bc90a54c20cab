/** One entry of a person's address book, users/{uid}/addresses. */
export interface Address {
  name: string;
  address: string;
  city: string;
  state: string;
  /** Empty until a state is chosen; delivery options limited to states match on it. */
  stateCode: string;
  pincode: string;
  phoneNo: string;
  /** Of the last save, not of the first: the newest address follows a deleted default. */
  createdAt: Date;
  defaultAddress: boolean;
  /** Only while the text is the one that the position was looked up for, else null. */
  lat: number | null;
  lng: number | null;
  /** Written into the record by its first edit. */
  id?: string;
}
