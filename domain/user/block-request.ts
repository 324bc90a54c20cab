/** Shuts a person out for as long as it exists, block/{uid}. */
export interface BlockRequest {
  /** Also remove what the shop knows of the person. */
  deleteData: boolean;
}
