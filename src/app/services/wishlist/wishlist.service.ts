import { inject, Service, signal } from '@angular/core';
import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';

/** An entry for each heart, users/{uid}/wishlist/{id}. */
interface WishlistEntry {
  productId: string;
}

/** The products that somebody has marked with a heart. */
@Service()
export class WishlistService {
  private readonly ids = signal<readonly string[]>([]);
  /** Of whoever is signed in. Every card shows its heart by it, without asking the shop. */
  readonly productIds = this.ids.asReadonly();

  private readonly goneIds = signal<readonly string[]>([]);
  /** Taken off the list of the wishlist, which does not wait until the shop has done it. */
  readonly goneProductIds = this.goneIds.asReadonly();

  private readonly bus = serviceBus('wishlist-service');
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  /** Settled when the shop has it. */
  private lastHeart: Promise<unknown> = Promise.resolve();

  initializeSubscriptions(): void {
    this.bus.on('wishlist:getWishlist', () => this.getWishlist());
    this.bus.on('wishlist:heartClicked', (productId, state) => this.heartClicked(productId, state));
    this.bus.on('wishlist:getAllWishlistProducts', () => this.getAllWishlistProducts());
    this.bus.on('wishlist:deleteProduct', productId => this.deleteProduct(productId));
    this.bus.on('auth:signedOut', () => {
      this.ids.set([]);
      this.goneIds.set([]);
    });
    void this.store
      .get('wishlistProducts')
      .then(ids => this.ids.update(known => (known.length ? known : (ids ?? []))));
  }

  private async getWishlist(): Promise<void> {
    const role = (await this.store.get('userRole')) ?? 'user';
    if (!(await this.store.get('uid')) || role !== 'user') return;
    let heart: Promise<unknown>;
    let entries: WishlistEntry[];
    do {
      heart = this.lastHeart;
      await heart;
      entries = await this.entries();
    } while (heart !== this.lastHeart); // one that was tapped meanwhile may be missing in the answer
    await this.keep(entries.map(({ productId }) => productId));
  }

  /** The heart turns at once, and back when the shop could not keep it. */
  private async heartClicked(productId: string, state: 'in_list' | 'not_in_list'): Promise<void> {
    const before = this.ids();
    const isAdded = state === 'not_in_list';
    this.goneIds.update(ids => ids.filter(id => id !== productId));
    const written = isAdded ? this.addEntry(productId) : this.removeEntries(productId);
    this.lastHeart = written.catch(() => undefined);
    await this.keep(isAdded ? [...before, productId] : withoutFirst(before, productId));
    try {
      await written;
    } catch (error) {
      await this.keep(isAdded ? withoutFirst(this.ids(), productId) : [...this.ids(), productId]);
      throw error;
    }
    this.bus.publish('wishlist:getAllWishlistProducts');
  }

  private async getAllWishlistProducts(): Promise<void> {
    // Two phones may have liked the same.
    const ids = new Set((await this.entries()).map(({ productId }) => productId));
    const found = await Promise.all([...ids].map(id => this.documents.read<Product>(`products/${id}`)));
    this.bus.publish('wishlist:allWishlistProducts', found.filter(product => !!product).map(listItem));
  }

  private async deleteProduct(productId: string): Promise<void> {
    this.goneIds.update(ids => [...ids, productId]);
    try {
      await this.removeEntries(productId);
    } catch (error) {
      this.goneIds.update(ids => withoutFirst(ids, productId));
      throw error;
    }
    await this.getWishlist();
    await this.getAllWishlistProducts();
    this.goneIds.update(ids => withoutFirst(ids, productId)); // another phone may like it again
  }

  private async addEntry(productId: string): Promise<void> {
    await this.documents.add(await this.collection(), { productId } satisfies WishlistEntry);
  }

  private async removeEntries(productId: string): Promise<void> {
    const collection = await this.collection();
    const entries = await this.documents.list(collection, { where: [['productId', '==', productId]] });
    await this.documents.batch(entries.map(({ id }) => ({ kind: 'delete', path: `${collection}/${id}` })));
  }

  private async entries(): Promise<WishlistEntry[]> {
    return this.documents.list<WishlistEntry>(await this.collection());
  }

  private async collection(): Promise<string> {
    const uid = await this.store.get('uid');
    if (!uid) throw new Error('Only people who are signed in have a wishlist');
    return `users/${uid}/wishlist`;
  }

  private async keep(ids: readonly string[]): Promise<void> {
    this.ids.set(ids);
    await this.store.set('wishlistProducts', ids);
  }
}

function withoutFirst(ids: readonly string[], id: string): readonly string[] {
  const place = ids.indexOf(id);
  return place < 0 ? ids : ids.toSpliced(place, 1);
}
