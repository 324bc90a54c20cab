import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import { closedStatuses, openStatuses, undispatchedStatuses } from '#domain/order/order-status';
import { extractDigits } from '#domain/text/digits';
import { usersByPrefix } from '#domain/user/user-queries';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { LivePager } from '#app/platform/cloud/live-pager';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from './current-user.ts';

const MAX_FOUND_CUSTOMERS = 20;
const MAX_FOUND_ORDERS = 50;

const ordersByStatus = (statuses: readonly OrderStatus[]): QueryOn<'orders'> => ({
  where: [['status', 'in', statuses]],
  ...newestFirst('createdAt'),
});

/** Queries orders by number, customer or status, newest first. */
@Service()
export class OrderLists {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly currentUser = inject(CurrentUser);
  private readonly store = inject(LocalStore);
  private userOrders: { uid: string; pager: LivePager<'orders'> } | undefined;

  private readonly open = new LivePager(this.documents, 'orders', ordersByStatus(openStatuses), {
    onRows: orders => this.bus.publish('user:publishPendingOrdersForAdmin', orders),
    onEmpty: () => this.bus.publish('user:noPendingOrdersForAdmin'),
    onEnd: () => this.bus.publish('user:noMorePendingOrdersForAdmin'),
  });
  private readonly closed = new LivePager(this.documents, 'orders', ordersByStatus(closedStatuses), {
    onRows: orders => this.bus.publish('user:publishCompletedOrdersForAdmin', orders),
    onEmpty: () => this.bus.publish('user:noCompletedOrdersForAdmin'),
    onEnd: () => this.bus.publish('user:noMoreCompletedOrdersForAdmin'),
  });

  initializeSubscriptions(): void {
    const { bus, open, closed } = this;
    bus.on('user:getOrderDetailsWithOrderId', orderId => this.getOrderDetailsWithOrderId(orderId));
    bus.on('user:getAllOrdersOfUser', uid => this.getAllOrdersOfUser(uid));
    bus.on('user:loadMoreOrdersOfUser', () => this.userOrders?.pager.loadMore(this.pageSize));
    bus.on('user:removeOrdersOfUserSubs', (uid = this.currentUser.uid) => {
      // The next page may already have opened another user's list.
      if (this.userOrders?.uid === uid) this.userOrders.pager.stop();
    });
    bus.on('user:getPendingOrdersForAdmin', () => open.reload(this.pageSize));
    bus.on('user:loadMorePendingOrdersForAdmin', () => open.loadMore(this.pageSize));
    bus.on('user:removePendingOrdersSubs', () => open.stop());
    bus.on('user:getCompletedOrdersForAdmin', () => closed.reload(this.pageSize));
    bus.on('user:loadMoreCompletedOrdersForAdmin', () => closed.loadMore(this.pageSize));
    bus.on('user:removeCompletedOrdersSubs', () => closed.stop());
    bus.on('auth:signedOut', () => {
      for (const list of [this.userOrders?.pager, open, closed]) list?.close();
      this.userOrders = undefined;
    });
  }

  /** Returns the orders that have not been dispatched yet. Vendors get only their own. */
  async getProductsNeedToDeliverForAdmin(): Promise<WithId<Order>[]> {
    const [uid = '', role] = await Promise.all([this.store.get('uid'), this.store.get('userRole')]);
    return this.documents.list('orders', {
      where: [
        ['status', 'in', undispatchedStatuses],
        ...(role === 'vendor' ? ([['vendorId', '==', uid]] as const) : []),
      ],
      ...newestFirst('createdAt'),
    });
  }

  /**
   * Finds the order with this number, or the latest orders in these statuses of the customers whose name or phone number
   * starts with the text. Managers who may not see users find orders by number only.
   */
  async findOrders(text: string, statuses: readonly OrderStatus[]): Promise<WithId<Order>[]> {
    const { orderIdPrefix, defaultCountryCode } = this.config.environment;
    const number = text.toLowerCase().startsWith(orderIdPrefix.toLowerCase())
      ? text.slice(orderIdPrefix.length)
      : text;
    const isOrderNumber = /^\p{Nd}{1,9}$/u.test(number);
    const [numbered, customers] = await Promise.all([
      isOrderNumber
        ? this.documents.list('orders', { where: [['orderId', '==', Number(extractDigits(number))]] })
        : [],
      this.documents.list('users', {
        ...usersByPrefix('user', text, defaultCountryCode),
        limit: MAX_FOUND_CUSTOMERS,
      }),
    ]);
    if (numbered.length || !customers.length) return numbered;
    return this.documents.list('orders', {
      where: [
        ['userId', 'in', customers.map(({ id }) => id)],
        ['status', 'in', statuses],
      ],
      ...newestFirst('createdAt'),
      limit: MAX_FOUND_ORDERS,
    });
  }

  /** The server limits customers to their own orders. */
  private async getOrderDetailsWithOrderId(orderId: number): Promise<void> {
    const orders = await this.documents.list('orders', { where: [['orderId', '==', orderId]] });
    this.bus.publish('user:publishOrderDetailsWithOrderId', orders);
  }

  private getAllOrdersOfUser(uid = this.currentUser.uid): Promise<void> {
    if (this.userOrders?.uid !== uid) {
      this.userOrders?.pager.stop();
      const query = { where: [['userId', '==', uid]], ...newestFirst('createdAt') } as const;
      const pager = new LivePager(this.documents, 'orders', query, {
        onRows: orders => this.bus.publish('user:publishAllOrdersOfUser', orders),
        onEmpty: () => this.bus.publish('user:noOrderHistoryOfUser'),
        onEnd: () => this.bus.publish('user:noMoreOrdersOfUser'),
      });
      this.userOrders = { uid, pager };
    }
    return this.userOrders.pager.reload(this.pageSize);
  }

  private get pageSize(): number {
    return this.config.environment.scrollLimit;
  }
}
