import type { ProductListItem } from '#domain/product/product-list-item';

export interface WishlistTopics {
  /** Published at every sign-in, and at app start with a restored session. */
  'wishlist:getWishlist': [];
  /** "in_list" takes the product out of the list, "not_in_list" puts it in. */
  'wishlist:heartClicked': [productId: string, state: 'in_list' | 'not_in_list'];
  'wishlist:getAllWishlistProducts': [];
  /** Published again after every addition or removal. */
  'wishlist:allWishlistProducts': [products: ProductListItem[]];
  'wishlist:deleteProduct': [productId: string];
}
