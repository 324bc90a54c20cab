import { inject, Service } from '@angular/core';
import { newestFirst, type Cursor, type Query } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import { BEST_SELLERS_PATH } from '#domain/promo/best-seller';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { markBestSellers } from './mark-best-sellers.ts';

const SWITCH_PATH = 'features/bestsellers';
const PAGE_SIZE = 10;

/** Reads and edits the hand-picked list of best sellers and its switch. */
@Service()
export class BestSellersService {
  private readonly bus = serviceBus('best-sellers-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private subscription: LiveSubscription | undefined;
  /** The first and the last product of the current catalog page. */
  private cursors: Pick<Query, 'after' | 'before'> = {};

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('best-sellers:getBestSellers', () => this.watch('best-sellers:publishBestSellers'));
    bus.on('best-sellers:getBestSellersForShopCategory', () =>
      this.watch('best-sellers:publishBestSellersForShopCategory'),
    );
    bus.on('best-sellers:removeSubscriptions', () => this.subscription?.stop());
    bus.on('auth:signedOut', () => this.subscription?.stop());

    bus.on('best-sellers:getBestSellersActiveStatus', async () =>
      bus.publish('best-sellers:publishBestSellersActiveStatus', await readSettings(documents, SWITCH_PATH)),
    );
    bus.on('best-sellers:changeBestSellersStatus', async isActive => {
      await documents.merge(SWITCH_PATH, { isActive });
      bus.publish('best-sellers:changeBestSellersStatusSuccess');
    });

    bus.on('best-sellers:addBestSellerProduct', product => this.addBestSellerProduct(product));
    bus.onFailure('best-sellers:addBestSellerProduct', code => {
      if (code === 'conflict') bus.publish('best-sellers:maxProductsinBestSellers');
    });
    bus.on('best-sellers:deleteBestSellerProduct', async productId => {
      await documents.delete(`${BEST_SELLERS_PATH}/${productId}`);
      bus.publish('best-sellers:deleteBestSellerProductSuccess');
    });

    bus.on('best-sellers:getProductsForBestSellers', async () => {
      const products = await this.loadPage({});
      if (products) bus.publish('best-sellers:publishProductsForBestSellers', products, products.length);
      else bus.publish('best-sellers:noProductsAvailable');
    });
    bus.on('best-sellers:loadMoreProductsForBestSellers', async () => {
      const products = await this.loadPage({ after: this.cursors.after });
      if (products) bus.publish('best-sellers:publishProductsForBestSellers', products);
      else bus.publish('best-sellers:productsForBestSellersLimitReached');
    });
    bus.on('best-sellers:loadPreviousProductsForBestSellers', async () => {
      const products = await this.loadPage({ before: this.cursors.before });
      if (products) bus.publish('best-sellers:publishProductsForBestSellers', products);
      else bus.publish('best-sellers:previousProductsForBestSellersLimitReached');
    });
  }

  /** Stores a `sortedAt` between those of the entry's new neighbors. Returns whether the write succeeded. */
  updateBestSellersPosition(productId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('best-sellers-service:updateBestSellersPosition', async () => {
      await this.documents.update(`${BEST_SELLERS_PATH}/${productId}`, { sortedAt });
      this.bus.publish('best-sellers:updateBestSellersPositionSuccess');
    });
  }

  private watch(
    topic: 'best-sellers:publishBestSellers' | 'best-sellers:publishBestSellersForShopCategory',
  ): Promise<void> {
    this.subscription?.stop();
    const list = this.documents.watchWithFirstResult(BEST_SELLERS_PATH, newestFirst('sortedAt'), entries => {
      if (entries.length) this.bus.publish(topic, entries);
      else this.bus.publish('best-sellers:noBestSellers');
    });
    this.subscription = list;
    return list.firstResult;
  }

  /** The server enforces the limit, and reports a full list as a conflict. */
  private async addBestSellerProduct({ id, data }: ProductListItem): Promise<void> {
    await this.documents.set(`${BEST_SELLERS_PATH}/${id}`, { data, sortedAt: fieldOp.now });
    this.bus.publish('best-sellers:addBestSellerProductSuccess');
  }

  /** Returns undefined for an empty page, and then the current page stays. */
  private async loadPage(cursor: Pick<Query, 'after' | 'before'>) {
    const query = { ...newestFirst('sortedAt'), ...cursor, limit: PAGE_SIZE };
    const products = await this.documents.list('products', query);
    if (!products.length) return undefined;
    const cursors = products.map(({ sortedAt, id }): Cursor => [sortedAt, id]);
    this.cursors = { before: cursors[0], after: cursors.at(-1) };
    return markBestSellers(this.documents, products.map(listItem));
  }
}
