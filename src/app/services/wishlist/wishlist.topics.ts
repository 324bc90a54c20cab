export interface WishlistTopics {
  /** At every sign-in, and at every start of somebody who is signed in. */
  'wishlist:getWishlist': [];
}
