/** Somebody asks to see prices in a shop that does not show them to everybody, priceRequests/{uid}. */
export interface PriceRequest {
  name: string;
  phoneNo: string;
  /** The address of a picture. */
  profilePic: string;
  /** The person sees prices. */
  active: boolean;
  createdOn: Date;
}
