import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { listedProducts } from '#domain/product/listing';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import type { ListKind } from './product.topics.ts';

/** Selects and sorts a product list. */
export interface ShopListQuery {
  id: string;
  kind: ListKind;
  field: 'sortedAt' | 'discountedPrice' | 'discount' | 'nameToSearch';
  direction: 'asc' | 'desc';
}

/**
 * The paginated product list that customers scroll through. Only the most recently requested list is published,
 * whatever its selection and sort order.
 */
@Service()
export class ShopList {
  private readonly bus = serviceBus('product-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private firstPage: LiveSubscription | undefined;
  private latestRequest: { id: string } | undefined;
  /** The loaded products of each list, so that paging continues when the user navigates back to it. */
  private readonly loaded = new Map<string, readonly ProductListItem[]>();

  constructor() {
    this.bus.on('auth:signedOut', () => this.loaded.clear());
  }

  /** An empty list stays subscribed until it has products. With `staysLive`, later changes are published too. */
  open(listQuery: ShopListQuery, staysLive = false): Promise<void> {
    this.startRequest(listQuery.id);
    const page = this.documents.watchWithFirstResult('products', this.buildQuery(listQuery), products => {
      if (products.length && !staysLive) page.stop();
      this.loaded.set(cacheKey(listQuery), products.map(listItem));
      this.publish(listQuery);
    });
    this.firstPage = page;
    return page.firstResult;
  }

  async loadMore(listQuery: ShopListQuery): Promise<void> {
    const key = cacheKey(listQuery);
    const cached = this.loaded.get(key);
    const last = cached?.at(-1);
    if (!last) return;
    const isCurrent = this.startRequest(listQuery.id); // an update of the first page would discard the later pages
    const next = await this.documents.list('products', {
      ...this.buildQuery(listQuery),
      after: [last.data[listQuery.field] ?? null, last.id],
    });
    if (!isCurrent()) return; // the response would be taken for a page of the list that is open now
    if (!next.length) return this.bus.publish('product:productsLimitReached');
    this.loaded.set(key, [...cached!, ...next.map(listItem)]);
    this.publish(listQuery);
  }

  /** Stops updates to the previous list. Returns a function that checks whether this request is still the latest. */
  startRequest(id: string): () => boolean {
    this.firstPage?.stop();
    const request = (this.latestRequest = { id });
    return () => this.latestRequest === request;
  }

  /** Stops updates to this list, and drops its pending response. */
  stop(id: string): void {
    if (this.latestRequest?.id !== id) return;
    this.firstPage?.stop();
    this.latestRequest = undefined;
  }

  private publish(listQuery: ShopListQuery): void {
    const products = this.loaded.get(cacheKey(listQuery)) ?? [];
    if (products.length) this.bus.publish('product:publishProducts', [...products]);
    else this.bus.publish('product:noProductAvailable');
  }

  private buildQuery({ id, kind, field, direction }: ShopListQuery): QueryOn<'products'> {
    return {
      where: [kind === 'vendor' ? ['vendorId', '==', id] : [kind, 'has', id], ...listedProducts],
      orderBy: [field, direction === 'asc' ? 'ascending' : 'descending'],
      limit: this.config.environment.shopProductsLimit,
    };
  }
}

const cacheKey = (listQuery: ShopListQuery) => Object.values(listQuery).join(' ');
