/** A picture of a record. The smaller copies are made by the backend. */
export interface StoredImage {
  url: string;
  /** For wide screens and single products. */
  mob?: string;
  /** For lists on phones. */
  thumb?: string;
  /** Names its file and its record in media/images. */
  imageId?: string | null;
}

export const placeholder = 'assets/img/placeholder-img.jpg';

/** The picture of a product that has none. */
export const placeholderImage: StoredImage = { url: placeholder, mob: placeholder, thumb: placeholder };

const shopLogo = 'assets/img/shop-logo-color.png';

/** Of a membership, which is no product. */
export const shopLogoImage: StoredImage = { url: shopLogo, mob: shopLogo, thumb: shopLogo };

/** What fits a screen of this width, in points. An emptied record has a `url` without a value. */
export const imageUrl = (picture: Partial<StoredImage> | null | undefined, screenWidth: number): string =>
  (screenWidth <= 786 ? picture?.thumb : picture?.mob) || picture?.url || placeholder;
