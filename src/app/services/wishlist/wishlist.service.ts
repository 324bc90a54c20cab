import { inject, Service, signal } from '@angular/core';
import { listItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { writes } from '#app/platform/cloud/writes';
import { ErrorLog } from '#app/platform/log/error-log';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';

/** Stored at users/{uid}/wishlist/{id}. */
interface WishlistEntry {
  productId: string;
}

/** The signed-in customer's wishlist. */
@Service()
export class WishlistService {
  private readonly ids = serverValue<readonly string[]>();
  /**
   * The wishlisted product ids. Product cards read this to show the heart icon without a request. Undefined until they are
   * known, and for guests.
   */
  readonly productIds = this.ids.asReadonly();

  private readonly removedIds = signal<readonly string[]>([]);
  /** Products whose deletion is in progress. The wishlist page hides them without waiting for the server. */
  readonly removedProductIds = this.removedIds.asReadonly();

  private readonly bus = serviceBus('wishlist-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);
  /** Resolves when the latest add or remove has finished. The next one waits for it, because a removal reads the list. */
  private lastWrite: Promise<unknown> = Promise.resolve();

  initializeSubscriptions(): void {
    this.bus.on('wishlist:getWishlist', () => this.getWishlist());
    this.bus.on('wishlist:heartClicked', (productId, state) => this.heartClicked(productId, state));
    this.bus.on('wishlist:getAllWishlistProducts', () => this.getAllWishlistProducts());
    this.bus.on('wishlist:deleteProduct', productId => this.deleteProduct(productId));
    this.bus.on('auth:signedOut', () => {
      this.ids.set(undefined);
      this.removedIds.set([]);
      this.lastWrite = Promise.resolve(); // the connection drops the response of a pending write
    });
    void this.store.get('wishlistProducts').then(ids => this.ids.update(current => current ?? ids));
  }

  /** Loads the product ids of the signed-in customer. */
  async getWishlist(): Promise<void> {
    const role = (await this.store.get('userRole')) ?? 'user';
    if (!(await this.store.get('uid')) || role !== 'user') return;
    let write: Promise<unknown>;
    let entries: WishlistEntry[];
    do {
      write = this.lastWrite;
      await write;
      entries = await this.listEntries();
    } while (write !== this.lastWrite); // a write made during the read may be missing from the result
    // Two devices may have added the same product, or one has after a lost response.
    await this.saveIds([...new Set(entries.map(({ productId }) => productId))]);
  }

  /** Toggles the entry optimistically and rolls back if the write fails. */
  private async heartClicked(productId: string, state: 'in_list' | 'not_in_list'): Promise<void> {
    const before = this.ids() ?? [];
    const isAdded = state === 'not_in_list';
    this.removedIds.update(ids => ids.filter(id => id !== productId));
    const written = Promise.all([this.getCollectionPath(), this.lastWrite]).then(([collection]) =>
      isAdded ? this.addEntry(collection, productId) : this.removeEntries(collection, productId),
    );
    this.lastWrite = written.catch(() => undefined);
    await this.saveIds(isAdded ? [...before, productId] : withoutFirst(before, productId));
    try {
      await written;
    } catch (error) {
      await this.saveIds(
        isAdded ? withoutFirst(this.ids() ?? [], productId) : [...(this.ids() ?? []), productId],
      );
      throw error;
    }
    this.bus.publish('wishlist:getAllWishlistProducts');
  }

  private async getAllWishlistProducts(): Promise<void> {
    const ids = new Set((await this.listEntries()).map(({ productId }) => productId));
    const found = await Promise.all([...ids].map(id => this.documents.read(`products/${id}`)));
    this.bus.publish('wishlist:allWishlistProducts', found.filter(product => !!product).map(listItem));
  }

  private async deleteProduct(productId: string): Promise<void> {
    this.removedIds.update(ids => [...ids, productId]);
    try {
      await this.removeEntries(await this.getCollectionPath(), productId);
    } catch (error) {
      this.removedIds.update(ids => withoutFirst(ids, productId));
      throw error;
    }
    void this.errors.guard('wishlist-service:reload', async () => {
      await this.getWishlist();
      await this.getAllWishlistProducts();
      this.removedIds.update(ids => withoutFirst(ids, productId)); // another device may add it again
    });
  }

  private async addEntry(collection: `users/${string}/wishlist`, productId: string): Promise<void> {
    await this.documents.add(collection, { productId } satisfies WishlistEntry);
  }

  private async removeEntries(collection: `users/${string}/wishlist`, productId: string): Promise<void> {
    const entries = await this.documents.list(collection, { where: [['productId', '==', productId]] });
    await this.documents.batch(entries.map(({ id }) => writes.delete(`${collection}/${id}`)));
  }

  private async listEntries(): Promise<WishlistEntry[]> {
    return this.documents.list(await this.getCollectionPath());
  }

  private async getCollectionPath() {
    const uid = await this.store.get('uid');
    if (!uid) throw new Error('The wishlist requires a signed-in user');
    return `users/${uid}/wishlist` as const;
  }

  private async saveIds(ids: readonly string[]): Promise<void> {
    this.ids.set(ids);
    await this.store.set('wishlistProducts', ids);
  }
}

function withoutFirst(ids: readonly string[], id: string): readonly string[] {
  const index = ids.indexOf(id);
  return index < 0 ? ids : ids.toSpliced(index, 1);
}
