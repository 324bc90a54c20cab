import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { MAX_COPIES } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import { withoutStock } from '#domain/product/stock';
import { hasPermission } from '#backend/engine/access/caller';
import { isProductVendor } from './products.rules.ts';
import { idSchema, textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

/**
 * With each new option, the server updates the list of options in the product and in its copies. With thousands of them,
 * nobody else could save anything for seconds.
 */
const MAX_OPTIONS = 200;

/** Creates options as copies of their product, which staff then edit, for example into different colors. */
export const makeCopies = callable({
  name: 'products-makeCopies',
  allow: caller => hasPermission(caller, 'admin-products') || caller.role === 'vendor',
  input: z.object({
    copies: z.int().min(1).max(MAX_COPIES),
    // Only the id is used: the client may send a search result, which has different fields than a product.
    product: z.object({ id: textSchema }),
    /** Idempotency key. */
    requestId: idSchema.max(40),
  }),
  run: async ({ copies, product: { id }, requestId }, { caller, backend: { store } }) => {
    await store.transaction(async tx => {
      const original = await tx.read(`products/${id}`);
      if (!original) throw new ApiError('not-found', 'Product not found');
      if (!hasPermission(caller, 'admin-products') && !isProductVendor(caller, original))
        throw new ApiError('denied', 'The product belongs to another vendor');
      // The pieces in stock are those of the original. Staff enter how many there are of each option.
      const { options: _, ...fields } = withoutStock(listItem(original).data);
      for (let copy = 0; copy < copies; copy++) {
        const path = `products/${id}/options/${requestId}-${copy}` as const;
        if (await tx.read(path)) continue;
        if ((original.options?.length ?? 0) + copy >= MAX_OPTIONS)
          throw new ApiError('conflict', 'The product has too many options');
        await tx.set(path, { ...fields, ptype: 'child', parentId: id });
      }
    });
    return { success: true };
  },
});
