import type { CartItem } from '#domain/cart/cart-item';
import { refreshedFields } from '#domain/cart/refresh-cart-item';
import type { Caller } from '#backend/engine/access/caller';
import { changesOnly } from '#backend/engine/access/field-rules';
import { isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

const isOwnShopper = ({ uid, role }: Caller, ids: readonly string[]) => role === 'user' && uid === ids[0];

/** users/{uid}/cart/{id}: the prices in a cart item come from the client and are never charged. */
export const cartRules = {
  view: (caller, ids) => (isOwnShopper(caller, ids) ? true : undefined),
  create: (caller, { ids, after }) => isOwnShopper(caller, ids) && isCartItem(after),
  update: (caller, change) =>
    isOwnShopper(caller, change.ids) &&
    changesOnly(change, ['quantity', ...refreshedFields]) &&
    isCartItem(change.after),
  delete: (caller, { ids }) => isOwnShopper(caller, ids),
} satisfies Rules<CartItem>;

const isCartItem = (item: CartItem) =>
  Number.isInteger(item.quantity) && item.quantity > 0 && JSON.stringify(item).length <= 20_000;

/** users/{uid}/wishlist/{id} */
export const wishlistRules = {
  view: (caller, ids) => (isOwnShopper(caller, ids) ? true : undefined),
  create: (caller, change) =>
    isOwnShopper(caller, change.ids) && changesOnly(change, ['productId']) && isText(change.after.productId),
  delete: (caller, { ids }) => isOwnShopper(caller, ids),
} satisfies Rules<{ productId: string }>;
