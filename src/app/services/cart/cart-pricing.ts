import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { cartPrice } from '#domain/cart/cart-price';
import { getProductPath, type ProductPath } from '#domain/cart/product-path';
import { hasCatalogPrice, refreshCartItem, withSlabPrice } from '#domain/cart/refresh-cart-item';
import type { WithId } from '#domain/cloud/values';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { isOnSale } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { whenKnown } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedProducts } from '../shared/shared-products.ts';
import { CartService } from './cart.service.ts';

/**
 * Keeps the cart's prices current, so that every screen shows the same total. A stored line has the price from when it
 * was added, which becomes wrong when its quantity reaches a price slab or a deal starts or ends.
 */
@Service()
export class CartPricing {
  private readonly cart = inject(CartService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);
  private readonly store = inject(LocalStore);

  /** The product of each cart line, by line id. */
  private readonly catalog = signal<Readonly<Partial<Record<string, Product>>>>({});
  private readonly requests = new Map<string, Promise<void>>();
  /** Products that are requested at the start, together with the cart that probably still contains them. */
  private expected: ReadonlyMap<ProductPath, Promise<WithId<Product> | undefined>> = new Map();
  private readonly isPriced = signal(false);
  private readonly storedPrice = whenKnown(this.cart.products, cartPrice);
  /** The cart's total. Undefined until its lines have today's prices, because a stored price can change when it is shown. */
  readonly price = computed(() => (this.isPriced() ? this.storedPrice() : undefined));
  /** Whether the price is on its way. */
  readonly isPending = computed(() => this.cart.isLoading() || (!!this.cart.products() && !this.isPriced()));
  private readonly changedLineIds = new Set<string>();

  constructor() {
    void this.requestExpected();
    effect(() => {
      const lines = this.cart.products()?.filter(hasCatalogPrice);
      const [catalog, pricing] = [this.catalog(), this.products.pricingContext()];
      untracked(() => {
        if (!lines) {
          this.requests.clear(); // after a sign-out, the connection drops their responses
          return this.isPriced.set(false);
        }
        const requests = lines.map(async line => {
          const product = catalog[line.id];
          if (product) this.reprice(line, product, pricing);
          else await this.requestProduct(line);
        });
        void Promise.all(requests).then(() => this.isPriced.set(!!this.cart.products()));
        this.expected = new Map(); // later, they could be outdated
        void this.store.set('cartProducts', lines.flatMap(productPaths));
      });
    });
  }

  /**
   * Reads a line's product from the server, and prices the line with it from now on. An option whose base product is
   * off sale is returned as inactive, because the server would reject its order.
   */
  async readProduct(
    line: Pick<CartItem, 'productId' | 'parentProductId'> & { id?: string },
  ): Promise<WithId<Product> | undefined> {
    const { id } = line;
    const found = await Promise.all(
      // A read that began at the start and has failed is repeated.
      productPaths(line).map(path => {
        const read = () => this.documents.read(path);
        return this.expected.get(path)?.catch(read) ?? read();
      }),
    );
    const product = found[0] && { ...found[0], ...(!found.every(isOnSale) && { status: false }) };
    if (id) this.catalog.update(catalog => ({ ...catalog, [id]: product }));
    return product;
  }

  /** Returns whether a price in the cart has changed since the last call, other than by reaching a slab. */
  takePriceChange(): boolean {
    const hasChanged = !!this.cart.products()?.some(({ id }) => this.changedLineIds.has(id));
    this.changedLineIds.clear();
    return hasChanged;
  }

  /** Gives a line the price for its quantity, unless its product's price has changed. */
  followQuantity<Line extends CartItem>(line: Line & { id?: string }): Line {
    const product = hasCatalogPrice(line) && line.id ? this.catalog()[line.id] : undefined;
    return product ? withSlabPrice(line, product, this.products.pricingContext()) : line;
  }

  private async requestExpected(): Promise<void> {
    const paths = (await this.store.get('cartProducts')) ?? [];
    if (!this.cart.products()) this.expected = new Map(paths.map(path => [path, this.documents.read(path)]));
    for (const product of this.expected.values()) product.catch(() => {}); // reported where it is used
  }

  private reprice(line: WithId<CartItem>, product: Product, pricing: PricingContext): void {
    const { price, mrpPrice, pack, description } = refreshCartItem(line, product, pricing);
    if (price === line.price && pack?.weight === line.pack?.weight) return;
    if (price !== withSlabPrice(line, product, pricing).price) this.changedLineIds.add(line.id);
    const { mrpPrice: _, ...rest } = line;
    this.cart.refresh([
      { ...rest, price, description, ...(mrpPrice !== undefined && { mrpPrice }), ...(pack && { pack }) },
    ]);
  }

  private requestProduct(line: WithId<CartItem>): Promise<void> {
    const request =
      this.requests.get(line.id) ??
      this.errors
        .succeeds('cart-service:readProduct', () => this.readProduct(line))
        .then(isRead => void (isRead || this.requests.delete(line.id)));
    this.requests.set(line.id, request);
    return request;
  }
}

/** The path of the product, and for an option also that of its base product. */
const productPaths = (line: Pick<CartItem, 'productId' | 'parentProductId'>): readonly ProductPath[] => [
  getProductPath(line),
  ...(line.parentProductId ? [`products/${line.parentProductId}` as const] : []),
];
