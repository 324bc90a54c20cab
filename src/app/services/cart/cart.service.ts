import { computed, DestroyRef, inject, Service, signal, untracked, type WritableSignal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { cartPrice, isSameProduct } from '#domain/cart/cart-price';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from '../shared/shared.service.ts';
import { CartExclusivity } from './cart-exclusivity.ts';

/** Milliseconds without a further tap after which a quantity is written. */
const lastTapSettled = 800;

/**
 * The cart of the shopper who is signed in. Every screen reads `products`, so that a piece added on one is counted on
 * all. A change shows at once, and is taken back when the shop could not keep it.
 */
@Service()
export class CartService {
  private readonly lines = signal<readonly WithId<CartItem>[]>([]);
  readonly products = this.lines.asReadonly();
  readonly price = computed(() => cartPrice(this.lines()));
  /** Before that, an empty list says nothing. */
  readonly isLoaded = signal(false);

  /** A signal for each product that was asked for, so that a change of one line wakes no card of another. */
  private readonly byProduct = new Map<string, WritableSignal<WithId<CartItem> | undefined>>();

  private readonly bus = serviceBus('cart-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly exclusivity = inject(CartExclusivity);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  /** Quantities on their way to the shop, by the line's id. */
  private readonly unwritten = new Map<string, { quantity: number; timer: ReturnType<typeof setTimeout> }>();

  constructor() {
    this.bus.on('auth:roleOnAuthState', role => (role === 'user' ? this.setCartProducts() : this.forget()));
    this.bus.on('auth:signedOut', () => this.forget());
    void this.setCartProducts();

    // The phone may end the app at any time from then on.
    const writeWhenHidden = () => document.hidden && this.writeQuantities();
    document.addEventListener('visibilitychange', writeWhenHidden);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', writeWhenHidden));
  }

  /** Takes over what the shop has kept, with what another phone has done. False when the shop could not be asked. */
  setCartProducts(): Promise<boolean> {
    void this.writeQuantities(); // which a lost network may have kept back
    return this.errors.succeeds('cart-service:setUserCartProducts', async () => {
      const isShopper = (await this.store.get('uid')) && (await this.store.get('userRole')) === 'user';
      if (isShopper) {
        const before = this.lines();
        this.takeOver(await this.fetchCartProducts(), before);
      }
      this.isLoaded.set(true);
    });
  }

  /**
   * What was added or taken out since the shop was asked stays so: on a poor network there is time for many taps. Lines
   * that are there already keep their place, and what the catalogue said of them.
   */
  private takeOver(kept: readonly WithId<CartItem>[], before: readonly WithId<CartItem>[]): void {
    const same = (lines: readonly WithId<CartItem>[], { id }: WithId<CartItem>) =>
      lines.find(line => line.id === id);
    this.change(now => [
      ...now
        .filter(line => same(kept, line) || !same(before, line))
        .map(line => this.asTapped({ ...line, quantity: same(kept, line)?.quantity ?? line.quantity })),
      ...kept.filter(line => !same(now, line) && !same(before, line)),
    ]);
  }

  async fetchCartProducts(): Promise<WithId<CartItem>[]> {
    return this.documents.list<CartItem>(await this.collection());
  }

  /** The new line's id. Undefined: it is in the cart already, or the person kept what does not go with it. */
  async addProductToCart(item: CartItem): Promise<string | undefined> {
    if (this.productAlreadyAddedToCart(item)) {
      await this.alreadyAddedAlert();
      return undefined;
    }
    if (!(await this.exclusivity.allows(item, this.lines(), () => this.resetCart()))) return undefined;
    if (this.productAlreadyAddedToCart(item)) return undefined; // by another tap meanwhile

    // Lists come in the order of their ids, and a cart in that in which it was filled.
    const id = Date.now().toString(36) + this.documents.newId();
    const { id: _, ...fields } = item as Partial<WithId<CartItem>>;
    this.change(lines => [...lines, { ...item, id }]);
    try {
      await this.documents.set(`${await this.collection()}/${id}`, fields);
    } catch (error) {
      this.drop(id);
      throw error;
    }
    return id;
  }

  /** Of a product with several packs in the cart, the one that came first. Long lists ask for each of their products. */
  lineOf(productId: string): WithId<CartItem> | undefined {
    if (!this.byProduct.has(productId)) this.byProduct.set(productId, signal(this.firstLineOf(productId)));
    return this.byProduct.get(productId)!();
  }

  private firstLineOf(productId: string): WithId<CartItem> | undefined {
    return untracked(this.lines).find(line => line.productId === productId);
  }

  private change(how: (lines: readonly WithId<CartItem>[]) => readonly WithId<CartItem>[]): void {
    const before = untracked(this.lines);
    const after = how(before);
    this.lines.set(after);
    for (const { productId } of [...before, ...after])
      this.byProduct.get(productId)?.set(this.firstLineOf(productId));
  }

  productAlreadyAddedToCart(item: CartItem): boolean {
    return this.lines().some(line => isSameProduct(line, item));
  }

  /** One more or one less. The shop hears of the last of a row of taps. */
  changeQuantity(id: string, quantity: number): void {
    this.updateCartState(id, quantity);
    clearTimeout(this.unwritten.get(id)?.timer);
    const timer = setTimeout(() => void this.writeQuantity(id), lastTapSettled);
    this.unwritten.set(id, { quantity, timer });
  }

  /** Without writing it. */
  updateCartState(id: string, quantity: number): void {
    this.change(lines => lines.map(line => (line.id === id ? { ...line, quantity } : line)));
  }

  /** Shows the lines as the shop's catalogue has them now. Their quantities may have changed since it was asked. */
  refresh(fresh: readonly WithId<CartItem>[]): void {
    this.change(lines =>
      lines.map(line => {
        const found = fresh.find(({ id }) => id === line.id);
        return found ? { ...found, quantity: line.quantity } : line;
      }),
    );
  }

  async deleteCartProduct(id: string): Promise<void> {
    const place = this.lines().findIndex(line => line.id === id);
    const line = this.lines()[place];
    this.forgetQuantity(id);
    this.drop(id);
    try {
      await this.documents.delete(`${await this.collection()}/${id}`);
    } catch (error) {
      if (line) this.change(lines => lines.toSpliced(place, 0, line));
      throw error;
    }
  }

  /** False when the shop could not do it; the cart then stays as it was. */
  resetCart(): Promise<boolean> {
    return this.errors.succeeds('cart-service:resetCart', async () => {
      const collection = await this.collection();
      await this.documents.batch(
        this.lines().map(({ id }) => ({ kind: 'delete', path: `${collection}/${id}` })),
      );
      this.forget();
    });
  }

  async alreadyAddedAlert(): Promise<void> {
    const { already_added_to_cart, continue_alert_btn, go_to_cart_alert_btn } =
      this.labels.labels.PRODUCT_DETAILS;
    const { role } = await this.shared.presentDialog({
      message: already_added_to_cart,
      buttons: [continue_alert_btn, { text: go_to_cart_alert_btn, role: 'cart' }],
    });
    if (role === 'cart') await this.navigation.navigateForward('user-cart');
  }

  /** What is still on its way, at once. */
  async writeQuantities(): Promise<void> {
    await Promise.all([...this.unwritten.keys()].map(id => this.writeQuantity(id)));
  }

  private writeQuantity(id: string): Promise<void> {
    return this.errors.guard('cart-service:updateCartProduct', async () => {
      const tapped = this.unwritten.get(id);
      if (!tapped) return;
      clearTimeout(tapped.timer);
      const settle = () => this.unwritten.get(id) === tapped && this.unwritten.delete(id);
      try {
        await this.documents.update(`${await this.collection()}/${id}`, { quantity: tapped.quantity });
      } catch (error) {
        if (error instanceof ApiError && error.code === 'unavailable') throw error; // there will be a network again
        settle();
        await this.setCartProducts(); // another phone may have taken the line out
        throw error;
      }
      settle();
    });
  }

  /** With the quantity that the shop is about to hear of. */
  private asTapped(line: WithId<CartItem>): WithId<CartItem> {
    return { ...line, quantity: this.unwritten.get(line.id)?.quantity ?? line.quantity };
  }

  private forgetQuantity(id: string): void {
    clearTimeout(this.unwritten.get(id)?.timer);
    this.unwritten.delete(id);
  }

  private drop(id: string): void {
    this.change(lines => lines.filter(line => line.id !== id));
  }

  private forget(): void {
    for (const id of [...this.unwritten.keys()]) this.forgetQuantity(id);
    this.change(() => []);
  }

  private async collection(): Promise<string> {
    const uid = await this.store.get('uid');
    if (!uid) throw new Error('Only people who are signed in have a cart');
    return `users/${uid}/cart`;
  }
}
