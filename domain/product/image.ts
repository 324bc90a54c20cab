/** An uploaded image. The server generates the resized copies. */
export interface StoredImage {
  url: string;
  /** For wide screens and the product page. */
  mob?: string;
  /** For lists on phones. */
  thumb?: string;
  /** The id of the file and of its document in media/images. */
  imageId?: string | null;
}

export const placeholderUrl = 'assets/img/placeholder-img.jpg';

/** Shown for a product without an image. */
export const placeholderImage: StoredImage = {
  url: placeholderUrl,
  mob: placeholderUrl,
  thumb: placeholderUrl,
};

const shopLogo = 'assets/img/shop-logo-color.png';

/** Shown for a membership, which has no product image. */
export const shopLogoImage: StoredImage = { url: shopLogo, mob: shopLogo, thumb: shopLogo };

/** Picks the image size for a screen width in CSS pixels. A cleared image has an empty `url`. */
export const imageUrl = (image: Partial<StoredImage> | null | undefined, screenWidth: number): string =>
  (screenWidth <= 786 ? image?.thumb : image?.mob) || image?.url || placeholderUrl;
