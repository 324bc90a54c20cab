import { newestFirst, type Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import type { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

interface Told {
  orders(orders: WithId<Order>[]): void;
  none(): void;
  noMore(): void;
}

/** One list of orders that grows page by page, and is told whole after every change. */
export class OrderPager {
  private readonly documents: Documents;
  private readonly statuses: readonly OrderStatus[];
  private readonly tell: Told;
  private list: LiveSubscription | undefined;
  private known = 0;

  constructor(documents: Documents, statuses: readonly OrderStatus[], tell: Told) {
    this.documents = documents;
    this.statuses = statuses;
    this.tell = tell;
  }

  begin(pageSize: number): Promise<void> {
    this.known = 0;
    return this.open(pageSize);
  }

  async loadMore(pageSize: number): Promise<void> {
    if (this.known) await this.open(this.known + pageSize);
  }

  stop(): void {
    this.list?.stop();
  }

  private open(limit: number): Promise<void> {
    this.stop();
    const before = this.known;
    let isFirstAnswer = true;
    const query: Query = { where: [['status', 'in', this.statuses]], ...newestFirst('createdAt'), limit };
    const list = this.documents.follow<Order>('orders', query, orders => {
      const isEnd = isFirstAnswer && before > 0 && orders.length <= before;
      isFirstAnswer = false;
      this.known = orders.length;
      if (isEnd) this.tell.noMore();
      else if (orders.length) this.tell.orders(orders);
      else this.tell.none();
    });
    this.list = list;
    return list.answered;
  }
}
