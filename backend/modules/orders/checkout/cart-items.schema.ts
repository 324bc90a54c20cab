import { z } from 'zod';
import type { CartItem } from '#domain/cart/cart-item';
import { boundedArray } from '#backend/lib/bounded-array';

const MAX_CART_ITEMS = 200;
/** Per item. Larger quantities are not real orders, and their totals would lose precision. */
const MAX_QUANTITY = 1_000_000;

const quantity = z.int().min(1).max(MAX_QUANTITY);
const documentId = z.string().regex(/^[^/]+$/);

/** The fields needed to look an item up in the catalog. A membership has no product. */
const lookupFields = z.union([
  z.object({ orderType: z.literal('membership'), quantity }),
  z.object({ productId: documentId, parentProductId: documentId.or(z.literal('')).nullish(), quantity }),
]);

/**
 * Cart items as a client sends them. Only the lookup fields are validated. The others pass through, because a quote
 * returns them to the client and an order line is rebuilt from the catalog.
 */
export const cartItemsSchema = boundedArray(
  z.custom<CartItem>(item => lookupFields.safeParse(item).success, 'Invalid cart item'),
  MAX_CART_ITEMS,
);
