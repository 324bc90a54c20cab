import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import { vendorLineStatuses } from '#domain/order/order-line';
import {
  applyVendorStatus,
  nextShareStatuses,
  vendorLines,
  type VendorStatusChange,
} from '#domain/vendor/vendor-order';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { lineCountsSchema } from '../orders/status/find-order.ts';

/** Applies a vendor's report to their own lines of the stored order. A repeated request succeeds and changes nothing. */
export const setVendorStatus = callable({
  name: 'vendors-setVendorStatus',
  allow: ({ role }) => role === 'vendor',
  input: z.object({
    orderDocId: idSchema,
    status: z.enum(vendorLineStatuses),
    unavailable: lineCountsSchema(z.int().min(0)).default({}),
  }),
  run: ({ orderDocId, ...change }, { caller: { uid }, backend: { store } }) =>
    store.transaction(async tx => {
      const path = `orders/${orderDocId}` as const;
      const order = await tx.read(path);
      const lines = order ? vendorLines(order, uid) : [];
      if (!order || !lines.length) throw new ApiError('not-found', 'Order not found');
      for (const [key, count] of Object.entries(change.unavailable)) {
        const line = lines.find(({ index }) => String(index) === key);
        if (!line || count > line.quantity)
          throw new ApiError('invalid', 'More items are unavailable than were ordered from this vendor');
      }

      const next = nextShareStatuses(order, lines);
      const changesQuantities = lines.some(
        ({ index, vendorStatus: { unavailableQty } }) =>
          (change.unavailable[index] ?? unavailableQty) !== unavailableQty,
      );
      if (next.includes(change.status) && (next.includes('notSet') || !changesQuantities))
        await tx.update(path, applyVendorStatus(order, uid, change));
      else if (!isAlreadyStored(order, uid, change))
        throw new ApiError('conflict', 'The order was changed in the meantime');
      return { success: true };
    }),
});

function isAlreadyStored(order: Order, vendorId: string, change: VendorStatusChange): boolean {
  const { products, vendors } = applyVendorStatus(order, vendorId, change);
  return (
    isDeepStrictEqual([products, vendors], [order.products, order.vendors]) &&
    Object.entries(change.unavailable ?? {}).every(
      ([index, count]) => order.products[Number(index)]?.vendorStatus?.unavailableQty === count,
    )
  );
}
