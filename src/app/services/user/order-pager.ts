import { newestFirst, type Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import type { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

interface OrderPagerListener {
  onOrders(onOrders: WithId<Order>[]): void;
  onEmpty(): void;
  onEnd(): void;
}

/** A live order list that grows page by page. The listener receives the whole list after every change. */
export class OrderPager {
  private readonly documents: Documents;
  private readonly statuses: readonly OrderStatus[];
  private readonly listener: OrderPagerListener;
  private subscription: LiveSubscription | undefined;
  private loadedCount = 0;

  constructor(documents: Documents, statuses: readonly OrderStatus[], listener: OrderPagerListener) {
    this.documents = documents;
    this.statuses = statuses;
    this.listener = listener;
  }

  loadFirstPage(pageSize: number): Promise<void> {
    this.loadedCount = 0;
    return this.open(pageSize);
  }

  async loadMore(pageSize: number): Promise<void> {
    if (this.loadedCount) await this.open(this.loadedCount + pageSize);
  }

  stop(): void {
    this.subscription?.stop();
  }

  private open(limit: number): Promise<void> {
    this.stop();
    const before = this.loadedCount;
    let isFirstResult = true;
    const query: Query = { where: [['status', 'in', this.statuses]], ...newestFirst('createdAt'), limit };
    const subscription = this.documents.watchWithFirstResult<Order>('orders', query, orders => {
      const isEnd = isFirstResult && before > 0 && orders.length <= before;
      isFirstResult = false;
      this.loadedCount = orders.length;
      if (isEnd) this.listener.onEnd();
      else if (orders.length) this.listener.onOrders(orders);
      else this.listener.onEmpty();
    });
    this.subscription = subscription;
    return subscription.firstResult;
  }
}
