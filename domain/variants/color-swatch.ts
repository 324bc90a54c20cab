/** A product color. Also an entry in the shop's color library, variants/colors/options/{id}. */
export interface ColorSwatch {
  name: string;
  /** A CSS color. */
  code: string;
  /** An image URL. A data URL until it is saved. */
  image: string;
}
