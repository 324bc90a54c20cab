import { inject, Service } from '@angular/core';
import type { Query } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { SharedProducts } from '../shared/shared-products.ts';
import type { ListKind } from './product.topics.ts';

/** Which products, and in which order. */
export interface ShopListQuery {
  id: string;
  kind: ListKind;
  field: 'sortedAt' | 'discountedPrice' | 'discount' | 'nameToSearch';
  direction: 'asc' | 'desc';
}

/**
 * The products that a shopper scrolls through, page by page. However a list is chosen and sorted, only the one that was
 * asked for last is told.
 */
@Service()
export class ShopList {
  private readonly bus = serviceBus('product-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly products = inject(SharedProducts);
  private firstPage: LiveSubscription | undefined;
  private lastAsked: object | undefined;
  /** What is loaded of each list, for whoever comes back to one that lay under another. */
  private readonly loaded = new Map<string, readonly ProductListItem[]>();

  constructor() {
    this.bus.on('auth:signedOut', () => this.loaded.clear());
  }

  /** An empty list goes on waiting for its first products. With `staysLive` every later change is told, too. */
  async open(question: ShopListQuery, staysLive = false): Promise<void> {
    const isShown = this.begin();
    const query = await this.query(question);
    if (!isShown()) return;
    const page = this.documents.follow<Product>('products', query, products => {
      if (products.length && !staysLive) page.stop();
      this.loaded.set(keyOf(question), products.map(listItem));
      this.tell(question);
    });
    this.firstPage = page;
    await page.answered;
  }

  async loadMore(question: ShopListQuery): Promise<void> {
    const key = keyOf(question);
    const known = this.loaded.get(key);
    const last = known?.at(-1);
    if (!last) return;
    this.firstPage?.stop(); // its next change would take all further pages away
    const query = await this.query(question);
    const next = await this.documents.list<Product>('products', {
      ...query,
      after: [last.data[question.field] ?? null, last.id],
    });
    if (this.loaded.get(key) !== known) return; // asked for twice, or the list has begun anew
    if (!next.length) return this.bus.publish('product:productsLimitReached');
    this.loaded.set(key, [...known!, ...next.map(listItem)]);
    this.tell(question);
  }

  /** Nothing more is told of the list before. Answers how to find out whether yet another one was asked for. */
  begin(): () => boolean {
    this.firstPage?.stop();
    const asked = (this.lastAsked = {});
    return () => this.lastAsked === asked;
  }

  private tell(question: ShopListQuery): void {
    const products = this.loaded.get(keyOf(question)) ?? [];
    if (products.length) this.bus.publish('product:publishProducts', [...products]);
    else this.bus.publish('product:noProductAvailable');
  }

  private async query({ id, kind, field, direction }: ShopListQuery): Promise<Query> {
    const { vendorId } = kind === 'vendor' ? { vendorId: id } : await this.products.checkRegionIdForApi();
    return {
      where: [
        ...(kind === 'vendor' ? [] : [[kind, 'has', id] as const]),
        ['status', '==', true],
        ...(vendorId ? [['vendorId', '==', vendorId] as const] : []),
      ],
      orderBy: [field, direction === 'asc' ? 'ascending' : 'descending'],
      limit: this.config.environment.shopProductsLimit,
    };
  }
}

const keyOf = (question: ShopListQuery) => Object.values(question).join(' ');
