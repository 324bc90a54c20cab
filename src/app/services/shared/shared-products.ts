import { inject, linkedSignal, Service, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import { withUserPrices } from '#domain/pricing/display-prices';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { MultiRegionService } from '../multi-region/multi-region.service.ts';
import { WishlistService } from '../wishlist/wishlist.service.ts';
import { PriceDisplay } from './price-display.ts';

export interface RegionFilter {
  /** Empty for the whole catalog. */
  regionId: string;
  /** Always empty: a region's vendor does not narrow the catalog. */
  vendorId: string;
}

/** A product with the current user's prices and their cart and wishlist state. */
type PreparedProduct = Required<ProductListItem>;

/** Deals start and end on whole minutes. */
const MINUTE_MS = 60_000;

/** Prepares products for display to the current user. */
@Service()
export class SharedProducts {
  private readonly bus = serviceBus('shared-service');
  private readonly cart = inject(CartService);
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly display = inject(PriceDisplay);
  private readonly documents = inject(Documents);
  private readonly regions = inject(MultiRegionService);
  private readonly store = inject(LocalStore);
  private readonly wishlist = inject(WishlistService);
  /** A signal, so that screens re-render on sign-in and sign-out. */
  private readonly user = signal<{ uid?: string; subRole?: string }>({});
  private readonly now = linkedSignal(() => this.clock.now());
  private readonly pricesVisible = signal<boolean | undefined>(undefined);
  /** Undefined until known. Product cards wait for it, so that a price never appears after its product. */
  readonly showsPrices = this.pricesVisible.asReadonly();

  constructor() {
    this.bus.on('auth:roleOnAuthState', () => this.refreshPricingContext());
    this.bus.on('user:pricingAccessUpdated', () => this.refreshPricingContext());
    this.bus.on('auth:signedOut', () => this.resetToGuest());
    void this.refreshPricingContext();
    this.scheduleClockTick();
  }

  /** Reloads the user and the time, since a deal may have started or ended. Product pages call this on entry. */
  async refreshPricingContext(): Promise<void> {
    const [uid, subRole, showsPrices] = await Promise.all([
      this.store.get('uid'),
      this.store.get('userSubRole'),
      this.display.showPrices(),
    ]);
    this.user.set({ uid, subRole });
    this.pricesVisible.set(showsPrices);
    this.now.set(this.clock.now());
  }

  /** Like `refreshPricingContext`, but asks the server whether the user is a retailer: staff can change that. */
  async reloadSubRole(): Promise<void> {
    const uid = this.config.environment.priceForRetail && (await this.store.get('uid'));
    if (uid) {
      const subRole = (await this.documents.read(`users/${uid}`))?.subRole;
      await (subRole ? this.store.set('userSubRole', subRole) : this.store.remove('userSubRole'));
    }
    await this.refreshPricingContext();
  }

  /** Updates `now` every minute, so that deals start and end while prices are on screen. */
  private scheduleClockTick(): void {
    const untilNextMinute = MINUTE_MS - (this.clock.now().getTime() % MINUTE_MS);
    setTimeout(() => {
      this.now.set(this.clock.now());
      this.scheduleClockTick();
    }, untilNextMinute);
  }

  /** Does not read local storage, which still holds the user when "auth:signedOut" is published. */
  private resetToGuest(): void {
    this.user.set({});
    this.pricesVisible.set(!this.config.environment.priceReqFeature);
  }

  pricingContext(): PricingContext {
    return createPricingContext(this.user(), this.config.environment, this.now());
  }

  prepareProductData({ id, data }: ProductListItem): PreparedProduct {
    const { product, dealActive } = withUserPrices(data, this.pricingContext());
    const cartItem = this.cart.findItem(id);
    return {
      id,
      data: product,
      dealActive,
      cartQty: cartItem?.quantity ?? 0,
      cartId: cartItem?.id ?? '',
      isWishlisted: !!this.wishlist.productIds()?.includes(toWishlistId({ id, data })),
    };
  }

  /** Returns the region filter for the current user. Admins see the whole catalog. */
  async checkRegionIdForApi(): Promise<RegionFilter> {
    const noFilter = { regionId: '', vendorId: '' };
    if ((await this.store.get('userRole')) === 'admin' || !this.config.environment.multiRegion)
      return noFilter;
    const status = await this.regions.readStatus();
    const region = status?.active ? await this.store.get('region') : undefined;
    return { ...noFilter, regionId: region?.id ?? '' };
  }

  /** Stores the category that the customer is shopping in, and whether it is exclusive. */
  async manageExclusiveCategories(
    exclusivity: boolean | undefined,
    categoryId: string,
    categoryType: string,
  ): Promise<void> {
    const category = exclusivity ?? false;
    const stored = await this.store.get('exclusiveObj');
    await this.store.set('exclusiveObj', {
      exclusivity: category,
      ...stored,
      category,
      categoryId,
      categoryType,
    });
  }

  /** Returns the remaining stock if it is low enough to display, otherwise 0. */
  showQtyLeftMsg(quantity: string | undefined): number {
    const remaining = Number(quantity) || 0;
    return remaining > 0 && remaining <= (this.config.environment.qtyLeft || 5) ? remaining : 0;
  }
}

/** An option is wishlisted under its parent's id, because the wishlist can only show parent products. */
export const toWishlistId = ({ id, data: { ptype, parentId } }: ProductListItem): string =>
  ptype === 'child' && parentId ? parentId : id;

/** Merges the id into the product fields, as needed to create a cart item. */
export const flattenListItem = ({ id, data }: ProductListItem): WithId<Product> => ({ ...data, id });
