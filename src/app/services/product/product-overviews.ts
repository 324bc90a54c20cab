import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** Live product lists and counts for the editors and the dashboard, published after every change. */
@Service()
export class ProductOverviews {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly subscriptions = new Map<string, LiveSubscription>();

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getProductsForCategory', (id, limit) =>
      this.watchProducts(`category:${id}`, { where: [['categories', 'has', id]], limit }, products =>
        products.length
          ? bus.publish('product:publishProductsForCategory', products, id)
          : bus.publish('product:noProducts', id),
      ),
    );
    bus.on('product:getProductsForSubcategory', (id, limit) =>
      this.watchProducts(`category:${id}`, { where: [['categories', 'has', id]], limit }, products =>
        products.length
          ? bus.publish('product:publishProductsForSubcategory', products, id)
          : bus.publish('product:noProductsForSubcategory', id),
      ),
    );
    bus.on('product:removeCategoryProductsSub', id => this.stop(`category:${id}`));
    bus.on('product:getOutOfStockProducts', limit =>
      this.watchProducts('outOfStock', { where: [['productQty', '==', '0']], limit }, products =>
        bus.publish('product:publishOutOfStockProducts', products),
      ),
    );
    bus.on('product:removeOutOfStockSub', () => this.stop('outOfStock'));
    bus.on('product:getAnalyticsProductsCount', () => this.watchCount());
    bus.on('auth:signedOut', () => this.subscriptions.forEach(subscription => subscription.stop()));
  }

  private watchProducts(
    key: string,
    filter: Pick<QueryOn<'products'>, 'where' | 'limit'>,
    onProducts: (products: WithId<Product>[]) => void,
  ): Promise<void> {
    this.stop(key);
    const query = { ...filter, ...newestFirst('sortedAt') };
    const subscription = this.documents.watchWithFirstResult('products', query, onProducts);
    this.subscriptions.set(key, subscription);
    return subscription.firstResult;
  }

  private stop(key: string): void {
    this.subscriptions.get(key)?.stop();
    this.subscriptions.delete(key);
  }

  private watchCount(): void {
    this.stop('count');
    const count = this.documents.watchOne(
      'analytics/products',
      analytics => this.bus.publish('product:publishAnalyticsProductsCount', analytics?.count ?? null),
      () => this.bus.publish('product:publishAnalyticsProductsCount', null),
    );
    this.subscriptions.set('count', count);
  }
}
