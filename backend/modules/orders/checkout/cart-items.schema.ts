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

/** The type makes the compiler report a field of CartItem that is missing here. `id` is the item's id in the cart. */
const knownFields: Record<keyof CartItem | 'id', true> = {
  ...{ id: true, productId: true, parentProductId: true, orderType: true, vendorId: true, status: true },
  ...{ name: true, description: true, img: true, color: true, commentMsg: true, commentImgs: true },
  ...{ quantity: true, minQty: true, maxQty: true, totalQty: true, stopWhenNoQty: true, shippingWt: true },
  ...{ price: true, mrpPrice: true, priceSlabs: true, dealDiscount: true, retailDiscount: true },
  ...{ gst: true, gstExclusive: true, extraCharges: true, isCod: true },
  ...{ hsn: true, sku: true, barcode: true, barcodeNo: true },
  ...{ pack: true, membershipSettings: true, subData: true },
};

const fieldNames = Object.keys(knownFields) as (keyof CartItem)[];

function pickKnownFields(item: CartItem): CartItem {
  const known: Record<string, unknown> = {};
  for (const name of fieldNames) if (Object.hasOwn(item, name)) known[name] = item[name];
  return known as unknown as CartItem;
}

/**
 * Cart items as a client sends them. Only the lookup fields are validated. The other known fields pass through, because
 * a quote returns them to the client and an order line is rebuilt from the catalog.
 */
export const cartItemsSchema = boundedArray(
  z
    .custom<CartItem>(item => lookupFields.safeParse(item).success, 'Invalid cart item')
    .transform(pickKnownFields),
  MAX_CART_ITEMS,
);
