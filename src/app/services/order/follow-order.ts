import { inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { Documents } from '#app/platform/cloud/documents';
import { watchWhileShown } from '#app/platform/cloud/watch-while-shown';

/** Calls `onChange` with an order's stored state whenever it changes, while the page is shown. Call it in a constructor. */
export function followOrder(orderId: number, onChange: (order: WithId<Order>) => void): void {
  if (!orderId) return;
  const documents = inject(Documents);
  const query = { where: [['orderId', '==', orderId]] } as const;
  watchWhileShown(() => documents.watch('orders', query, ([order]) => order && onChange(order)));
}
