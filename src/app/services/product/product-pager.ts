import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst, type Cursor, type Query } from '#domain/cloud/query';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

/** Paginates all products, or a vendor's own, for the admin list. The current page is a live query. */
@Service()
export class ProductPager {
  private readonly bus = serviceBus('product-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  private products: readonly ProductListItem[] = [];
  private currentPage: LiveSubscription | undefined;
  private pendingPage: LiveSubscription | undefined;
  private latestRequest: object | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getProductsForAdminProducts', () =>
      this.open({}, () => bus.publish('product:noProductsAvailable')),
    );
    bus.on('product:loadMoreProductsForAdminProducts', () =>
      this.open({ after: toCursor(this.products.at(-1)) }, () =>
        bus.publish('product:productsForAdminProductsLimitReached'),
      ),
    );
    bus.on('product:loadPreviousProductsForAdminProducts', () =>
      this.open({ before: toCursor(this.products[0]) }, () =>
        bus.publish('product:previousProductsForAdminProductsLimitReached'),
      ),
    );
    // Search results replace the page, so its live query must not overwrite them.
    bus.on('search-engine:alogoliaSearchProductsForAdmin', () => this.close());
    bus.on('product:removeAdminProductsSub', () => this.close());
    bus.on('auth:signedOut', () => this.close());
  }

  /** The current page stays live until the new page has results. */
  private async open(cursor: Pick<Query, 'after' | 'before'>, onEmpty: () => void): Promise<void> {
    this.latestRequest = cursor;
    const query = { ...newestFirst('sortedAt'), ...cursor, limit: this.config.environment.shopProductsLimit };
    const where = await this.buildVendorFilter();
    if (this.latestRequest !== cursor) return;
    this.pendingPage?.stop();
    const page = this.documents.watchWithFirstResult('products', { ...query, where }, products => {
      if (!products.length) {
        // An empty first page stays subscribed, to show the first product when it is added.
        if (page !== this.currentPage && (cursor.after || cursor.before)) page.stop();
        return onEmpty();
      }
      if (page !== this.currentPage) this.currentPage?.stop();
      this.currentPage = page;
      this.products = products.map(listItem);
      this.bus.publish('product:publishProductsForAdminProducts', [...this.products]);
    });
    this.pendingPage = page;
    await page.firstResult;
  }

  private async buildVendorFilter(): Promise<QueryOn<'products'>['where']> {
    if ((await this.store.get('userRole')) !== 'vendor') return [];
    return [['vendorId', '==', (await this.store.get('uid')) ?? '']];
  }

  private close(): void {
    this.latestRequest = undefined;
    this.pendingPage?.stop();
    this.currentPage?.stop();
  }
}

const toCursor = (product: ProductListItem | undefined): Cursor | undefined =>
  product && [product.data.sortedAt, product.id];
