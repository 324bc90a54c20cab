import { inject, Service } from '@angular/core';
import type { WhereClause, Query } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** Finds products by how their names begin, for those who pick one: what is not on offer is found, too. */
@Service()
export class PrefixSearch {
  private readonly bus = serviceBus('search-engine-service');
  private readonly documents = inject(Documents);
  private found: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('search-engine:searchProduct', (text, categoryId) =>
      this.follow(
        beginningWith(text, ['categories', 'has', categoryId]),
        products => bus.publish('product:publishProducts', products),
        () => bus.publish('product:noProductAvailable'),
      ),
    );
    bus.on('search-engine:searchProductForAdminProducts', text =>
      this.follow(
        beginningWith(text),
        products => bus.publish('product:publishProductsForAdminProducts', products),
        () => bus.publish('product:noProductsAvailable'),
      ),
    );
    bus.on('search-engine:searchProductForBestSellers', text => this.searchProductForBestSellers(text));
    bus.on('search-engine:searchProductForCouponCodes', async text => {
      const products = await this.list(text);
      if (products.length) bus.publish('coupon-codes:publishProductsForCouponCodesModal', products);
      else bus.publish('coupon-codes:noProductsAvailableForModal');
    });
    bus.on('auth:signedOut', () => this.found?.stop());
  }

  private async searchProductForBestSellers(text: string): Promise<void> {
    const products = await this.list(text);
    if (!products.length) return this.bus.publish('best-sellers:noProductsAvailable');
    const added = new Set((await this.documents.list('features/bestsellers/products')).map(({ id }) => id));
    this.bus.publish(
      'best-sellers:publishProductsForBestSellers',
      products.map(product => ({ ...product, isAdded: added.has(product.id) })),
    );
  }

  private async list(text: string): Promise<ProductListItem[]> {
    return (await this.documents.list<Product>('products', beginningWith(text))).map(listItem);
  }

  private follow(
    query: Query,
    tell: (products: ProductListItem[]) => void,
    tellNone: () => void,
  ): Promise<void> {
    this.found?.stop();
    const found = this.documents.follow<Product>('products', query, products => {
      if (products.length) tell(products.map(listItem));
      else tellNone();
    });
    this.found = found;
    return found.answered;
  }
}

function beginningWith(text: string, ...where: WhereClause[]): Query {
  const beginning = text.toLowerCase();
  return {
    where: [...where, ['nameToSearch', '>=', beginning], ['nameToSearch', '<=', `${beginning}\uf8ff`]],
    orderBy: ['nameToSearch', 'ascending'],
  };
}
