/** block/{uid}. The user is blocked for as long as this document exists. */
export interface BlockRequest {
  /** Also delete the user's data. */
  deleteData: boolean;
}
