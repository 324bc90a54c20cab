import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { undispatchedStatuses } from '#domain/order/order-status';
import {
  toVendorOrderView,
  type VendorOrder,
  type VendorOrderView,
  type VendorStatusChange,
} from '#domain/vendor/vendor-order';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { listByIds } from '#domain/cloud/document-reader';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** A live query's callbacks. Aborting the signal stops the query. */
interface Watcher<T> {
  abortSignal: AbortSignal;
  onValue(value: T): void;
  onError(error: unknown): void;
}

/** Whether a request failed because staff have switched the vendor off. Nothing else denies vendors their own orders. */
export const isVendorInactive = (error: unknown): boolean =>
  error instanceof ApiError && error.code === 'denied';

interface VendorOrderPage {
  orders: readonly VendorOrderView[];
  hasMore: boolean;
}

/** The signed-in vendor's orders, each narrowed to the vendor's own lines. */
@Service()
export class VendorOrders {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

  /** Watches the newest `limit` entries of the vendor's order list. An entry whose order was deleted is left out. */
  async watchOrders(limit: number, watcher: Watcher<VendorOrderPage>): Promise<void> {
    const vendorId = await this.getVendorId();
    if (watcher.abortSignal.aborted) return;
    const fail = this.failureHandler('vendor-service:getOrders', watcher);
    let latest: readonly VendorOrder[];
    const join = async (entries: readonly VendorOrder[]) => {
      latest = entries;
      const ids = entries.slice(0, limit).map(({ order }) => order.id);
      const found = await listByIds(this.documents, 'orders', ids);
      if (entries !== latest || watcher.abortSignal.aborted) return;
      const orders = found.map(order => toVendorOrderView(order, vendorId));
      watcher.onValue({ orders, hasMore: entries.length > limit });
    };
    const subscription = this.documents.watch(
      `features/multiVendor/vendors/${vendorId}/orders`,
      { ...newestFirst('order.createdAt'), limit: limit + 1 },
      entries => void join(entries).catch(fail),
      fail,
    );
    watcher.abortSignal.addEventListener('abort', () => subscription.stop());
  }

  /** Watches one order. The value is null if the order does not exist or is not the vendor's. */
  async watchOrder(orderDocId: string, watcher: Watcher<VendorOrderView | null>): Promise<void> {
    const vendorId = await this.getVendorId();
    if (watcher.abortSignal.aborted) return;
    const subscription = this.documents.watchOne(
      `orders/${orderDocId}`,
      order => watcher.onValue(order ? toVendorOrderView(order, vendorId) : null),
      this.failureHandler('vendor-service:watchOrder', watcher),
    );
    watcher.abortSignal.addEventListener('abort', () => subscription.stop());
  }

  /** Returns the orders that are not dispatched yet, newest first. The server limits the query to the vendor's orders. */
  async getOrdersForProductsNeedToDeliver(): Promise<VendorOrderView[]> {
    const vendorId = await this.getVendorId();
    const orders = await this.documents.list('orders', {
      where: [['status', 'in', undispatchedStatuses]],
      ...newestFirst('createdAt'),
    });
    return orders.map(order => toVendorOrderView(order, vendorId)).filter(({ products }) => products.length);
  }

  /** "conflict": the order or the vendor's share has moved on, and no longer allows the change. */
  async setVendorStatus(
    orderDocId: string,
    change: VendorStatusChange,
  ): Promise<'saved' | 'conflict' | 'failed'> {
    try {
      await this.functions.call('vendors-setVendorStatus', { orderDocId, ...change });
      return 'saved';
    } catch (error) {
      if (error instanceof ApiError && error.code === 'conflict') return 'conflict';
      this.errors.log(error, 'vendor-service:setVendorStatus');
      return 'failed';
    }
  }

  private async getVendorId(): Promise<string> {
    return (await this.store.get('uid')) ?? '';
  }

  private failureHandler(location: string, watcher: Omit<Watcher<never>, 'onValue'>) {
    return (error: unknown) => {
      if (watcher.abortSignal.aborted) return;
      this.errors.log(error, location);
      watcher.onError(error);
    };
  }
}
