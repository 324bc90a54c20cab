import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { newestFirst, type Query } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { serviceBus } from '#app/bus/service-bus';
import type { Topic } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** What editors and the dashboard keep in view: told again after every change. */
@Service()
export class ProductOverviews {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly lists = new Map<Topic, LiveSubscription>();

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getProductsForCategory', id =>
      this.follow('product:getProductsForCategory', ['categories', 'has', id], products =>
        products.length
          ? bus.publish('product:publishProductsForCategory', products)
          : bus.publish('product:noProducts'),
      ),
    );
    bus.on('product:getProductsForSubcategory', id =>
      this.follow('product:getProductsForSubcategory', ['categories', 'has', id], products =>
        products.length
          ? bus.publish('product:publishProductsForSubcategory', products)
          : bus.publish('product:noProductsForSubcategory'),
      ),
    );
    bus.on('product:getOutOfStockProducts', () =>
      this.follow('product:getOutOfStockProducts', ['productQty', '==', '0'], products =>
        bus.publish('product:publishOutOfStockProducts', products),
      ),
    );
    bus.on('product:removeOutOfStockSub', () => this.lists.get('product:getOutOfStockProducts')?.stop());
    bus.on('product:getAnalyticsProductsCount', () => this.followCount());
    bus.on('auth:signedOut', () => this.lists.forEach(list => list.stop()));
  }

  private follow(
    request: Topic,
    which: NonNullable<Query['where']>[number],
    tell: (products: WithId<Product>[]) => void,
  ): Promise<void> {
    this.lists.get(request)?.stop();
    const query = { where: [which], ...newestFirst('sortedAt') };
    const list = this.documents.follow<Product>('products', query, tell);
    this.lists.set(request, list);
    return list.answered;
  }

  private followCount(): void {
    this.lists.get('product:getAnalyticsProductsCount')?.stop();
    const count = this.documents.watchOne<{ count: number }>(
      'analytics/products',
      analytics => this.bus.publish('product:publishAnalyticsProductsCount', analytics?.count ?? null),
      () => this.bus.publish('product:publishAnalyticsProductsCount', null),
    );
    this.lists.set('product:getAnalyticsProductsCount', count);
  }
}
