import { DestroyRef, ElementRef, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** Calls `onChange` with an order's stored state whenever it changes, while the page is shown. Call it in a constructor. */
export function followOrder(orderId: number, onChange: (order: WithId<Order>) => void): void {
  const documents = inject(Documents);
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let subscription: LiveSubscription | undefined;
  const stop = () => subscription?.stop();
  const start = () => {
    stop();
    const query = { where: [['orderId', '==', orderId]] } as const;
    subscription = documents.watch('orders', query, ([order]) => order && onChange(order));
  };
  if (orderId) page.addEventListener('ionViewWillEnter', start);
  page.addEventListener('ionViewWillLeave', stop);
  inject(DestroyRef).onDestroy(stop);
}
