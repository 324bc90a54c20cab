/** A colour of a product, and an entry of the shop's library, variants/colors/options/{id}. */
export interface ColorSwatch {
  name: string;
  /** As style sheets write it. */
  code: string;
  /** The address of a picture; a data URL until it is saved. */
  image: string;
}
