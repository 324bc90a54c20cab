import { computed, DestroyRef, inject, Service, signal, untracked, type WritableSignal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isSameItem } from '#domain/cart/cart-price';
import { isAvailableAgain, refreshedFields } from '#domain/cart/refresh-cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Role } from '#domain/user/role';
import { serviceBus } from '#app/bus/service-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { writes } from '#app/platform/cloud/writes';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { CartExclusivity } from './cart-exclusivity.ts';

/** A quantity is written once it has not changed for this long. */
const QUANTITY_DEBOUNCE_MS = 800;

/**
 * The signed-in customer's cart, which follows the one on the server. Every screen reads `products`, so all of them stay in
 * sync. Changes are optimistic: they show immediately, and an item that cannot be added or deleted is rolled back.
 */
@Service()
export class CartService {
  private readonly items = serverValue<readonly WithId<CartItem>[]>();
  /** Undefined until the cart has loaded, and for guests, whose cart is known only once they have signed in. */
  readonly products = this.items.asReadonly();
  private readonly isFollowing = signal(false);
  /** Whether the cart of a signed-in customer is on its way. What can be in it is shown as busy until then. */
  readonly isLoading = computed(() => this.isFollowing() && !this.items() && !this.connectivity.isOffline());
  private subscription: LiveSubscription | undefined;
  /** The cart as the server last sent it. */
  private storedItems: readonly WithId<CartItem>[] = [];

  /** One signal per requested product, so that changing an item re-renders only that product's card. */
  private readonly byProduct = new Map<string, WritableSignal<WithId<CartItem> | undefined>>();

  private readonly bus = serviceBus('cart-service');
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly exclusivity = inject(CartExclusivity);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);
  /** Quantity changes not yet saved on the server, by cart item id. */
  private readonly pendingQuantities = new Map<
    string,
    { quantity: number; timer: ReturnType<typeof setTimeout> }
  >();
  /** The server can still send an item after it was deleted here. Ids are never reused. */
  private readonly deletedIds = new Set<string>();

  constructor() {
    this.bus.on('auth:roleOnAuthState', role => this.follow(role));
    this.bus.on('auth:signedOut', () => this.endSession());
    void Promise.all([this.store.get('uid'), this.store.get('userRole')]).then(([uid, role]) =>
      uid && role ? this.follow(role) : undefined,
    );

    // The OS may terminate a backgrounded app at any time.
    const save = () => document.hidden && void this.flushQuantities();
    document.addEventListener('visibilitychange', save);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', save));
  }

  /** Loads a customer's cart, and keeps it up to date with what the customer changes in other windows and on other devices. */
  private async follow(role: Role): Promise<void> {
    if (role !== 'user') {
      this.endSession();
      return this.setItems([]); // staff have no cart
    }
    await this.continueDeletingOrdered();
    const collection = await this.getCollectionPath();
    this.subscription?.stop();
    this.isFollowing.set(true);
    this.subscription = this.documents.watch(
      collection,
      {},
      items => this.applyStored(items),
      error => {
        this.isFollowing.set(false);
        this.errors.log(error, 'cart-service:follow');
      },
    );
  }

  /** Waits for the cart if it has not arrived yet. Returns false if it cannot be loaded. */
  async ensureLoaded(): Promise<boolean> {
    if (this.items()) return true;
    return this.errors.succeeds('cart-service:load', async () => {
      const items = await this.fetchCartProducts();
      if (!this.items()) this.applyStored(items);
    });
  }

  /**
   * Applies only what has changed on the server since the last time, because it may not have the latest changes of this device
   * yet. Known items keep their refreshed catalog data.
   */
  private applyStored(stored: readonly WithId<CartItem>[]): void {
    const before = this.storedItems;
    this.storedItems = stored;
    const current = this.items() ?? [];
    this.setItems([
      ...stored
        .filter(({ id }) => !this.deletedIds.has(id))
        .map(item => {
          const known = findSame(current, item);
          if (!known) return item;
          const hasChanged =
            findSame(before, item)?.quantity !== item.quantity && !this.pendingQuantities.has(item.id);
          return hasChanged ? { ...known, quantity: item.quantity } : known;
        }),
      ...current.filter(item => !findSame(stored, item) && !findSame(before, item)),
    ]);
  }

  /** Shows what is stored in place of changes that were not saved. */
  private restoreStored(): void {
    const stored = this.storedItems;
    this.storedItems = []; // so that every quantity counts as changed
    if (this.items()) this.applyStored(stored);
  }

  async fetchCartProducts(): Promise<WithId<CartItem>[]> {
    return this.documents.list(await this.getCollectionPath());
  }

  /**
   * Returns the new item's id, or undefined if it is a duplicate or the user declined to replace the cart. Waits for the
   * cart, which may contain the item already.
   */
  async addProductToCart(item: CartItem): Promise<string | undefined> {
    if (!(await this.ensureLoaded())) throw new ApiError('unavailable');
    if (this.productAlreadyAddedToCart(item)) {
      await this.alreadyAddedAlert();
      return undefined;
    }
    if (!(await this.exclusivity.confirmAdd(item, this.items() ?? [], () => this.resetCart())))
      return undefined;
    if (this.productAlreadyAddedToCart(item)) return undefined; // added by another tap in the meantime

    const id = this.newItemId();
    const { id: _, ...fields } = item as Partial<WithId<CartItem>>;
    this.updateItems(items => [...items, { ...item, id }]);
    try {
      await this.documents.set(`${await this.getCollectionPath()}/${id}`, fields);
    } catch (error) {
      this.removeItem(id);
      this.restoreStored(); // only the response may have been lost
      throw error;
    }
    return id;
  }

  /** Adds the item in place of others in a single write, so that a failure keeps them. */
  async replaceCartProducts(replacedIds: readonly string[], item: CartItem): Promise<void> {
    const collection = await this.getCollectionPath();
    await this.documents.batch([
      ...replacedIds.map(id => writes.delete(`${collection}/${id}`)),
      writes.set(`${collection}/${this.newItemId()}`, item),
    ]);
  }

  /** Returns the product's cart item; of several packs, the first added. Long lists call this for every product. */
  findItem(productId: string): WithId<CartItem> | undefined {
    if (!this.byProduct.has(productId)) this.byProduct.set(productId, signal(this.findFirstItem(productId)));
    return this.byProduct.get(productId)!();
  }

  /** Skips subscriptions, whose quantity follows from their plan and must not be changed from a product card. */
  private findFirstItem(productId: string): WithId<CartItem> | undefined {
    return untracked(this.items)?.find(
      item => item.productId === productId && item.orderType !== 'subscription',
    );
  }

  /** Does nothing before the cart has loaded: it would count as known, with only these items in it. */
  private updateItems(update: (items: readonly WithId<CartItem>[]) => readonly WithId<CartItem>[]): void {
    const items = untracked(this.items);
    if (items) this.setItems(update(items));
  }

  private setItems(items: readonly WithId<CartItem>[] | undefined): void {
    const before = untracked(this.items);
    this.items.set(items);
    for (const { productId } of [...(before ?? []), ...(items ?? [])])
      this.byProduct.get(productId)?.set(this.findFirstItem(productId));
  }

  productAlreadyAddedToCart(item: CartItem): boolean {
    return !!this.items()?.some(existing => isSameItem(existing, item));
  }

  /** Updates the quantity immediately and debounces the write to the server. */
  changeQuantity(id: string, quantity: number): void {
    this.updateItems(items => items.map(item => (item.id === id ? { ...item, quantity } : item)));
    clearTimeout(this.pendingQuantities.get(id)?.timer);
    const timer = setTimeout(() => void this.writeQuantity(id), QUANTITY_DEBOUNCE_MS);
    this.pendingQuantities.set(id, { quantity, timer });
  }

  /**
   * Applies refreshed catalog data. Keeps the current quantities, which may have changed during the refresh. Stores at once
   * what the customer is not told: the new names of packs, and that a product is available again.
   */
  refresh(refreshed: readonly WithId<CartItem>[]): void {
    const untold = refreshed.filter(line => {
      const known = this.items()?.find(({ id }) => id === line.id);
      return known && (known.pack?.weight !== line.pack?.weight || isAvailableAgain(known, line));
    });
    this.updateItems(items =>
      items.map(item => {
        const found = refreshed.find(({ id }) => id === item.id);
        return found ? { ...found, quantity: item.quantity } : item;
      }),
    );
    if (untold.length) void this.saveFields(untold, ['description', 'pack', 'status']);
  }

  /** Stores what the customer has been told about the changed products, so that they are not told again. */
  saveCatalogData(): Promise<void> {
    return this.saveFields(this.items() ?? [], refreshedFields);
  }

  private saveFields(
    items: readonly WithId<CartItem>[],
    fields: readonly (typeof refreshedFields)[number][],
  ): Promise<void> {
    return this.errors.guard('cart-service:saveCatalogData', async () => {
      const collection = await this.getCollectionPath();
      const changes = (item: CartItem) =>
        Object.fromEntries(
          fields.filter(field => item[field] !== undefined).map(field => [field, item[field]]),
        );
      await this.documents.batch(items.map(item => writes.update(`${collection}/${item.id}`, changes(item))));
    });
  }

  async deleteCartProduct(id: string, timeoutMs?: number): Promise<void> {
    this.cancelPendingQuantity(id);
    this.deletedIds.add(id);
    this.removeItem(id);
    try {
      await this.documents.delete(`${await this.getCollectionPath()}/${id}`, timeoutMs);
    } catch (error) {
      this.deletedIds.delete(id);
      this.restoreStored();
      throw error;
    }
  }

  /**
   * Deletes ordered items, so that they cannot be ordered twice. While offline, waits for the network however long it takes,
   * also if the app is closed or the user signs out meanwhile.
   */
  async deleteOrdered(ids: readonly string[]): Promise<void> {
    const collection = await this.getCollectionPath();
    const paths = ids.map(id => `${collection}/${id}`);
    await this.store.set('orderedCartItems', [...(await this.getOrderedPaths()), ...paths]);
    await this.finishDeletingOrdered(paths);
  }

  private async finishDeletingOrdered(paths: readonly string[]): Promise<void> {
    await Promise.all(paths.map(path => this.deleteCartProduct(idOf(path), Infinity)));
    const remaining = (await this.getOrderedPaths()).filter(path => !paths.includes(path));
    await this.store.set('orderedCartItems', remaining);
  }

  private async continueDeletingOrdered(): Promise<void> {
    const collection = await this.getCollectionPath();
    const paths = (await this.getOrderedPaths()).filter(
      path => path.startsWith(`${collection}/`) && !this.deletedIds.has(idOf(path)),
    );
    if (paths.length)
      void this.errors.guard('cart-service:deleteOrdered', () => this.finishDeletingOrdered(paths));
  }

  private async getOrderedPaths(): Promise<readonly string[]> {
    return (await this.store.get('orderedCartItems')) ?? [];
  }

  /** Empties the cart. Returns false, leaving the cart unchanged, if the write fails. */
  resetCart(): Promise<boolean> {
    return this.errors.succeeds('cart-service:resetCart', async () => {
      if (!(await this.ensureLoaded())) throw new ApiError('unavailable');
      const collection = await this.getCollectionPath();
      await this.documents.batch(this.items()!.map(({ id }) => writes.delete(`${collection}/${id}`)));
      this.setItems([]);
    });
  }

  async alreadyAddedAlert(): Promise<void> {
    const { already_added_to_cart, continue_alert_btn, go_to_cart_alert_btn } =
      this.labels.labels.PRODUCT_DETAILS;
    const { role } = await this.dialogs.presentDialog({
      message: already_added_to_cart,
      buttons: [continue_alert_btn, { text: go_to_cart_alert_btn, role: 'cart' }],
    });
    if (role === 'cart') await this.navigation.navigateForward('user-cart');
  }

  /** Writes all pending quantity changes now. */
  async flushQuantities(): Promise<void> {
    await Promise.all([...this.pendingQuantities.keys()].map(id => this.writeQuantity(id)));
  }

  /** While offline, waits for the network however long it takes. */
  private async writeQuantity(id: string): Promise<void> {
    const pending = this.pendingQuantities.get(id);
    if (!pending) return;
    clearTimeout(pending.timer);
    const { quantity } = pending;
    const isSaved = await this.errors.succeeds('cart-service:updateCartProduct', async () =>
      this.documents.update(`${await this.getCollectionPath()}/${id}`, { quantity }, Infinity),
    );
    if (this.pendingQuantities.get(id) !== pending) return; // changed again
    this.pendingQuantities.delete(id);
    if (!isSaved) this.restoreStored();
  }

  /** Lists are sorted by id, so the timestamp prefix keeps the cart in insertion order. */
  private newItemId(): string {
    return Date.now().toString(36) + this.documents.newId();
  }

  private cancelPendingQuantity(id: string): void {
    clearTimeout(this.pendingQuantities.get(id)?.timer);
    this.pendingQuantities.delete(id);
  }

  private removeItem(id: string): void {
    this.updateItems(items => items.filter(item => item.id !== id));
  }

  private endSession(): void {
    this.subscription?.stop();
    this.isFollowing.set(false);
    this.storedItems = [];
    this.setItems(undefined);
    for (const id of [...this.pendingQuantities.keys()]) this.cancelPendingQuantity(id);
  }

  private async getCollectionPath() {
    const uid = await this.store.get('uid');
    if (!uid) throw new Error('The cart requires a signed-in user');
    return `users/${uid}/cart` as const;
  }
}

const findSame = (items: readonly WithId<CartItem>[], { id }: WithId<CartItem>) =>
  items.find(item => item.id === id);

const idOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);
