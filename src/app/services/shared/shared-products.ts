import { inject, Service, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import { withPricesFor } from '#domain/pricing/display-prices';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { MultiRegionService } from '../multi-region/multi-region.service.ts';
import { WishlistService } from '../wishlist/wishlist.service.ts';
import { PriceDisplay } from './price-display.ts';

export interface RegionFilter {
  /** Empty: the whole catalogue. */
  regionId: string;
  vendorId: string;
}

/** A product as one person sees it: with their prices, and with what they have in the cart. */
export type PreparedProduct = Required<ProductListItem>;

/** Milliseconds. Deals begin and end at full minutes. */
const minute = 60_000;

/** Turns the shop's products into what the person with this phone sees. */
@Service()
export class SharedProducts {
  private readonly bus = serviceBus('shared-service');
  private readonly cart = inject(CartService);
  private readonly config = inject(ConfigService);
  private readonly display = inject(PriceDisplay);
  private readonly regions = inject(MultiRegionService);
  private readonly store = inject(LocalStore);
  private readonly wishlist = inject(WishlistService);
  /** Screens that read it draw themselves anew when somebody signs in or out. */
  private readonly person = signal<{ uid?: string; subRole?: string }>({});
  private readonly now = signal(new Date());
  private readonly mayShowPrices = signal<boolean | undefined>(undefined);
  /** Undefined until that is known: cards wait for it, so that no price comes later than its product. */
  readonly showsPrices = this.mayShowPrices.asReadonly();

  constructor() {
    this.bus.on('auth:roleOnAuthState', () => this.lookAgain());
    this.bus.on('auth:signedOut', () => this.forget());
    void this.lookAgain();
    this.followClock();
  }

  /** Who looks, and when: a deal may have begun or ended. Screens that list products ask for it when they are entered. */
  async lookAgain(): Promise<void> {
    const [uid, subRole, showsPrices] = await Promise.all([
      this.store.get('uid'),
      this.store.get('userSubRole'),
      this.display.showPrices(),
    ]);
    this.person.set({ uid, subRole });
    this.mayShowPrices.set(showsPrices);
    this.now.set(new Date());
  }

  /** Prices change also while somebody looks at them. */
  private followClock(): void {
    const untilNextMinute = minute - (Date.now() % minute);
    setTimeout(() => {
      this.now.set(new Date());
      this.followClock();
    }, untilNextMinute);
  }

  /** The phone's memory still holds the person at this moment. */
  private forget(): void {
    this.person.set({});
    this.mayShowPrices.set(!this.config.environment.priceReqFeature);
  }

  buyer(): PricingContext {
    return createPricingContext(this.person(), this.config.environment, this.now());
  }

  prepareProductData({ id, data }: ProductListItem): PreparedProduct {
    const { product, dealActive } = withPricesFor(data, this.buyer());
    const line = this.cart.lineOf(id);
    return {
      id,
      data: product,
      dealActive,
      cartQty: line?.quantity ?? 0,
      cartId: line?.id ?? '',
      isWishlisted: this.wishlist.productIds().includes(wishlistIdOf({ id, data })),
    };
  }

  /** By which part of the catalogue the person may be served. Administrators see all of it. */
  async checkRegionIdForApi(): Promise<RegionFilter> {
    const everything = { regionId: '', vendorId: '' };
    if ((await this.store.get('userRole')) === 'admin' || !this.config.environment.multiRegion)
      return everything;
    const status = await this.regions.readStatus();
    const region = status?.active ? await this.store.get('region') : undefined;
    return { ...everything, regionId: region?.id ?? '' };
  }

  /** How many are left, when that is worth saying; otherwise 0. */
  showQtyLeftMsg(quantity: string | undefined): number {
    const left = Number(quantity) || 0;
    return left > 0 && left <= (this.config.environment.qtyLeft || 5) ? left : 0;
  }
}

/** An option is liked as the product that it belongs to, since that is what the wishlist can show. */
export const wishlistIdOf = ({ id, data: { ptype, parentId } }: ProductListItem): string =>
  ptype === 'child' && parentId ? parentId : id;

/** For builders of cart lines, which need the id beside the fields. */
export const flat = ({ id, data }: ProductListItem): WithId<Product> => ({ ...data, id });
