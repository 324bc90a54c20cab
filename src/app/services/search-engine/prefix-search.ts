import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import type { WhereClause } from '#domain/cloud/query';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { markBestSellers } from '../best-sellers/mark-best-sellers.ts';

/** Searches products by name prefix for the product pickers. Includes inactive products. */
@Service()
export class PrefixSearch {
  private readonly bus = serviceBus('search-engine-service');
  private readonly documents = inject(Documents);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('search-engine:searchProduct', (text, categoryId) =>
      this.watch(
        buildPrefixQuery(text, ['categories', 'has', categoryId]),
        products => bus.publish('product:publishProducts', products),
        () => bus.publish('product:noProductAvailable'),
      ),
    );
    bus.on('search-engine:searchProductForAdminProducts', text =>
      this.watch(
        buildPrefixQuery(text),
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
    bus.on('auth:signedOut', () => this.subscription?.stop());
  }

  private async searchProductForBestSellers(text: string): Promise<void> {
    const products = await this.list(text);
    if (!products.length) return this.bus.publish('best-sellers:noProductsAvailable');
    this.bus.publish(
      'best-sellers:publishProductsForBestSellers',
      await markBestSellers(this.documents, products),
    );
  }

  private async list(text: string): Promise<ProductListItem[]> {
    return (await this.documents.list('products', buildPrefixQuery(text))).map(listItem);
  }

  private watch(
    query: QueryOn<'products'>,
    onResults: (products: ProductListItem[]) => void,
    onEmpty: () => void,
  ): Promise<void> {
    this.subscription?.stop();
    const subscription = this.documents.watchWithFirstResult('products', query, products => {
      if (products.length) onResults(products.map(listItem));
      else onEmpty();
    });
    this.subscription = subscription;
    return subscription.firstResult;
  }
}

function buildPrefixQuery(text: string, ...where: WhereClause<'categories'>[]): QueryOn<'products'> {
  const prefix = text.toLowerCase();
  return {
    where: [...where, ['nameToSearch', '>=', prefix], ['nameToSearch', '<=', `${prefix}\uf8ff`]],
    orderBy: ['nameToSearch', 'ascending'],
  };
}
