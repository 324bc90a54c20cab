import { inject, Service } from '@angular/core';
import type { Section } from '#domain/page/section';
import { listItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import type { ListKind } from './product.topics.ts';
import { ShopList, type ShopListQuery } from './shop-list.ts';

/** Handles the customer-facing requests for product lists and details. */
@Service()
export class ProductLists {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly shopList = inject(ShopList);

  initializeSubscriptions(): void {
    this.bus.on('product:getProducts', (id, kind) => this.shopList.open(defaultQuery(id, kind)));
    this.bus.on('product:loadMoreProducts', (id, kind) => this.shopList.loadMore(defaultQuery(id, kind)));
    this.bus.on('product:removeSusbcriptions', id => this.shopList.stop(id));
    this.bus.on('product:getProductWithId', id => this.getProductWithId(id));
  }

  getDescriptionSections(productId: string): Promise<readonly Section[] | undefined> {
    return this.errors.guard('product-service:getDescriptionSections', async () => {
      const { sections = [] } =
        (await this.documents.read(`products/${productId}/sections/productWidgets`)) ?? {};
      return sections.filter(({ location }) => location === 'app' || location === 'all');
    });
  }

  private async getProductWithId(productId: string): Promise<void> {
    const found = await this.documents.read(`products/${productId}`);
    this.bus.publish('product:publishgetProductWithId', found && listItem(found).data, productId);
  }
}

const defaultQuery = (id: string, kind: ListKind): ShopListQuery => ({
  id,
  kind,
  field: 'sortedAt',
  direction: 'desc',
});
