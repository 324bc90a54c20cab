import type { ProductListItem } from '#domain/product/product-list-item';

export interface WishlistTopics {
  /** At every sign-in, and at every start of somebody who is signed in. */
  'wishlist:getWishlist': [];
  /** "in_list" takes the product out of the list, "not_in_list" puts it in. */
  'wishlist:heartClicked': [productId: string, state: 'in_list' | 'not_in_list'];
  'wishlist:getAllWishlistProducts': [];
  /** Told again after every heart. */
  'wishlist:allWishlistProducts': [products: ProductListItem[]];
  'wishlist:deleteProduct': [productId: string];
}
