import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { closedStatuses, openStatuses, type OrderStatus } from '#domain/order/order-status';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { LivePager } from '#app/platform/cloud/live-pager';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

interface AgentList {
  agentId: string;
  closedPager: LivePager<'orders'>;
  open?: readonly WithId<Order>[];
  closed?: readonly WithId<Order>[];
}

/** A delivery agent's orders: all open ones, and the closed ones page by page. */
@Service()
export class AgentOrders {
  private readonly bus = serviceBus('delivery-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  private list: AgentList | undefined;
  private openSubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    this.bus.on('delivery:getAllOrdersOfDeliveryAgent', async agentId =>
      this.load(agentId ?? (await this.store.get('uid')) ?? ''),
    );
    this.bus.on('delivery:loadMoreOrdersOfDeliveryAgent', () =>
      this.list?.closedPager.loadMore(this.pageSize),
    );
    this.bus.on('delivery:removeOrdersOfDeliveryAgentSubs', () => this.stop());
    this.bus.on('auth:signedOut', () => {
      this.stop();
      this.list = undefined;
    });
  }

  private async load(agentId: string): Promise<void> {
    this.openSubscription?.stop();
    if (this.list?.agentId !== agentId) {
      this.stop();
      this.list = this.createList(agentId);
    }
    const { list } = this;
    const open = this.documents.watchWithFirstResult('orders', queryOf(agentId, openStatuses), orders => {
      list.open = orders;
      this.publish(list);
    });
    this.openSubscription = open;
    await Promise.all([open.firstResult, list.closedPager.reload(this.pageSize)]);
  }

  private createList(agentId: string): AgentList {
    const setClosed = (orders: readonly WithId<Order>[]) => {
      list.closed = orders;
      this.publish(list);
    };
    const closedPager = new LivePager(this.documents, 'orders', queryOf(agentId, closedStatuses), {
      onRows: setClosed,
      onEmpty: () => setClosed([]),
      onEnd: () => this.bus.publish('delivery:noMoreOrdersOfDeliveryAgent'),
    });
    const list: AgentList = { agentId, closedPager };
    return list;
  }

  private publish({ open, closed }: AgentList): void {
    if (!open || !closed) return;
    const orders = [...open, ...closed];
    if (orders.length) this.bus.publish('delivery:publishAllOrdersOfDeliveryAgent', orders);
    else this.bus.publish('delivery:noOrdersOfDeliveryAgent');
  }

  private stop(): void {
    this.openSubscription?.stop();
    this.list?.closedPager.stop();
  }

  private get pageSize(): number {
    return this.config.environment.scrollLimit;
  }
}

const queryOf = (agentId: string, statuses: readonly OrderStatus[]) =>
  ({
    where: [
      ['deliveryAgentId', '==', agentId],
      ['status', 'in', statuses],
    ],
    ...newestFirst('createdAt'),
  }) as const;
