import { ApiError } from '#domain/cloud/api-error';
import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import { hasPermission } from '#backend/engine/access/caller';
import { isProductVendor } from './products.rules.ts';
import { number, record, text } from '../arguments.ts';
import { callable } from '../callable.ts';

const mostCopies = 10;

/** Options begin as copies of their product, which the editor then turns into the red one and the blue one. */
export const makeCopies = callable(
  'products-makeCopies',
  caller => hasPermission(caller, 'admin-products') || caller.role === 'vendor',
  async (argument, { caller, backend: { store } }) => {
    const { copies, product } = record(argument);
    const count = number(copies);
    if (!Number.isInteger(count) || count < 1 || count > mostCopies)
      throw new ApiError('invalid', `Between one and ${mostCopies} copies can be made`);
    // The rest of it may come out of a search, which knows products by other fields.
    const id = text(record(product)['id']);

    await store.transaction(async tx => {
      const original = await tx.read<Product>(`products/${id}`);
      if (!original) throw new ApiError('not-found', 'There is no such product');
      if (!hasPermission(caller, 'admin-products') && !isProductVendor(caller, original))
        throw new ApiError('denied', 'This product is sold by somebody else');
      const { options: _, ...fields } = listItem(original).data;
      for (let copy = 0; copy < count; copy++)
        await tx.add(`products/${id}/options`, { ...fields, ptype: 'child', parentId: id });
    });
    return { success: true };
  },
);
