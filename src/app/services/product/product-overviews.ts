import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { newestFirst, type Query } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { serviceBus } from '#app/bus/service-bus';
import type { Topic } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** Live product lists and counts for the editors and the dashboard, published after every change. */
@Service()
export class ProductOverviews {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly subscriptions = new Map<Topic, LiveSubscription>();

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getProductsForCategory', id =>
      this.watchProducts('product:getProductsForCategory', ['categories', 'has', id], products =>
        products.length
          ? bus.publish('product:publishProductsForCategory', products)
          : bus.publish('product:noProducts'),
      ),
    );
    bus.on('product:getProductsForSubcategory', id =>
      this.watchProducts('product:getProductsForSubcategory', ['categories', 'has', id], products =>
        products.length
          ? bus.publish('product:publishProductsForSubcategory', products)
          : bus.publish('product:noProductsForSubcategory'),
      ),
    );
    bus.on('product:getOutOfStockProducts', () =>
      this.watchProducts('product:getOutOfStockProducts', ['productQty', '==', '0'], products =>
        bus.publish('product:publishOutOfStockProducts', products),
      ),
    );
    bus.on('product:removeOutOfStockSub', () =>
      this.subscriptions.get('product:getOutOfStockProducts')?.stop(),
    );
    bus.on('product:getAnalyticsProductsCount', () => this.watchCount());
    bus.on('auth:signedOut', () => this.subscriptions.forEach(subscription => subscription.stop()));
  }

  private watchProducts(
    request: Topic,
    condition: NonNullable<Query['where']>[number],
    onProducts: (products: WithId<Product>[]) => void,
  ): Promise<void> {
    this.subscriptions.get(request)?.stop();
    const query = { where: [condition], ...newestFirst('sortedAt') };
    const subscription = this.documents.watchWithFirstResult<Product>('products', query, onProducts);
    this.subscriptions.set(request, subscription);
    return subscription.firstResult;
  }

  private watchCount(): void {
    this.subscriptions.get('product:getAnalyticsProductsCount')?.stop();
    const count = this.documents.watchOne<{ count: number }>(
      'analytics/products',
      analytics => this.bus.publish('product:publishAnalyticsProductsCount', analytics?.count ?? null),
      () => this.bus.publish('product:publishAnalyticsProductsCount', null),
    );
    this.subscriptions.set('product:getAnalyticsProductsCount', count);
  }
}
