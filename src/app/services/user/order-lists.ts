import { inject, Service } from '@angular/core';
import { newestFirst, type Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { OrderPager } from './order-pager.ts';
import { CurrentUser } from './current-user.ts';

/** Orders by their number, their shopper or how far they are; the newest first. */
@Service()
export class OrderLists {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly person = inject(CurrentUser);
  private readonly store = inject(LocalStore);
  private ofUser: LiveSubscription | undefined;

  private readonly open = new OrderPager(this.documents, ['Pending', 'Confirmed', 'Dispatched'], {
    orders: orders => this.bus.publish('user:publishPendingOrdersForAdmin', orders),
    none: () => this.bus.publish('user:noPendingOrdersForAdmin'),
    noMore: () => this.bus.publish('user:noMorePendingOrdersForAdmin'),
  });
  private readonly closed = new OrderPager(
    this.documents,
    ['Rejected', 'Cancelled', 'Delivered', 'Returned'],
    {
      orders: orders => this.bus.publish('user:publishCompletedOrdersForAdmin', orders),
      none: () => this.bus.publish('user:noCompletedOrdersForAdmin'),
      noMore: () => this.bus.publish('user:noMoreCompletedOrdersForAdmin'),
    },
  );

  initializeSubscriptions(): void {
    const { bus, open, closed } = this;
    bus.on('user:getOrderDetailsWithOrderId', orderId => this.getOrderDetailsWithOrderId(orderId));
    bus.on('user:getAllOrdersOfUser', uid => this.getAllOrdersOfUser(uid));
    bus.on('user:getPendingOrdersForAdmin', () => open.begin(this.pageSize));
    bus.on('user:loadMorePendingOrdersForAdmin', () => open.loadMore(this.pageSize));
    bus.on('user:getCompletedOrdersForAdmin', () => closed.begin(this.pageSize));
    bus.on('user:loadMoreCompletedOrdersForAdmin', () => closed.loadMore(this.pageSize));
    // Whoever asks for more has all of them already.
    bus.on('user:loadMoreProductsNeedToDeliverForAdmin', () =>
      bus.publish('user:noMoreProductsNeedToDeliverForAdmin'),
    );
    bus.on('auth:signedOut', () => {
      for (const list of [this.ofUser, open, closed]) list?.stop();
    });
  }

  /** All orders with goods that have yet to leave the shop; of vendors, their own. */
  async getProductsNeedToDeliverForAdmin(): Promise<WithId<Order>[]> {
    const [uid = '', role] = await Promise.all([this.store.get('uid'), this.store.get('userRole')]);
    return this.documents.list<Order>('orders', {
      where: [
        ['status', 'in', ['Pending', 'Confirmed']],
        ...(role === 'vendor' ? ([['vendorId', '==', uid]] as const) : []),
      ],
      ...newestFirst('createdAt'),
    });
  }

  /** Shoppers find none but their own. */
  private async getOrderDetailsWithOrderId(orderId: number): Promise<void> {
    const orders = await this.documents.list<Order>('orders', { where: [['orderId', '==', orderId]] });
    this.bus.publish('user:publishOrderDetailsWithOrderId', orders);
  }

  private getAllOrdersOfUser(uid = this.person.uid): Promise<void> {
    this.ofUser?.stop();
    const query: Query = { where: [['userId', '==', uid]], ...newestFirst('createdAt') };
    const list = this.documents.follow<Order>('orders', query, orders => {
      if (orders.length) this.bus.publish('user:publishAllOrdersOfUser', orders);
      else this.bus.publish('user:noOrderHistoryOfUser');
    });
    this.ofUser = list;
    return list.answered;
  }

  private get pageSize(): number {
    return this.config.environment.scrollLimit;
  }
}
