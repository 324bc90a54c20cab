import { inject, Service } from '@angular/core';
import { newestFirst, type Cursor, type Query } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

/** All products, or all of one vendor, a page at a time. The page that is shown follows every change. */
@Service()
export class ProductPager {
  private readonly bus = serviceBus('product-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  private products: readonly ProductListItem[] = [];
  private shown: LiveSubscription | undefined;
  private opening: LiveSubscription | undefined;
  private lastAsked: object | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getProductsForAdminProducts', () =>
      this.open({}, () => bus.publish('product:noProductsAvailable')),
    );
    bus.on('product:loadMoreProductsForAdminProducts', () =>
      this.open({ after: placeOf(this.products.at(-1)) }, () =>
        bus.publish('product:productsForAdminProductsLimitReached'),
      ),
    );
    bus.on('product:loadPreviousProductsForAdminProducts', () =>
      this.open({ before: placeOf(this.products[0]) }, () =>
        bus.publish('product:previousProductsForAdminProductsLimitReached'),
      ),
    );
    // What is found stands in the place of the page, and must not be overwritten by it.
    bus.on('search-engine:alogoliaSearchProductsForAdmin', () => this.close());
    bus.on('auth:signedOut', () => this.close());
  }

  /** The page before stays until the new one has something to show. */
  private async open(place: Pick<Query, 'after' | 'before'>, tellEmpty: () => void): Promise<void> {
    this.lastAsked = place;
    const query = { ...newestFirst('sortedAt'), ...place, limit: this.config.environment.shopProductsLimit };
    const where = await this.whose();
    if (this.lastAsked !== place) return;
    this.opening?.stop();
    const page = this.documents.follow<Product>('products', { ...query, where }, products => {
      if (!products.length) {
        // The first page goes on waiting for the first product.
        if (page !== this.shown && (place.after || place.before)) page.stop();
        return tellEmpty();
      }
      if (page !== this.shown) this.shown?.stop();
      this.shown = page;
      this.products = products.map(listItem);
      this.bus.publish('product:publishProductsForAdminProducts', [...this.products]);
    });
    this.opening = page;
    await page.answered;
  }

  private async whose(): Promise<Query['where']> {
    if ((await this.store.get('userRole')) !== 'vendor') return [];
    return [['vendorId', '==', (await this.store.get('uid')) ?? '']];
  }

  private close(): void {
    this.lastAsked = undefined;
    this.opening?.stop();
    this.shown?.stop();
  }
}

const placeOf = (product: ProductListItem | undefined): Cursor | undefined =>
  product && [product.data.sortedAt, product.id];
